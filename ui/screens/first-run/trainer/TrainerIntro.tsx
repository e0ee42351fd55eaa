import { Button } from '../../../kit/Button.tsx'
import { usePlatform } from '../../../parts/services/use-platform.tsx'
import { deviceWord } from '../../../parts/sign-in/device-word.ts'
import type { FirstRunStepProps } from '../flow/step-props.ts'
import { StageAnswers, StagePrimaryButton } from '../stage/StageAnswers.tsx'
import { StagePage } from '../stage/StagePage.tsx'
import { StageHeading, StageLead } from '../stage/StageWords.tsx'
import { BluetoothPrompt } from './BluetoothPrompt.tsx'
import { TrainerPicture } from './TrainerPicture.tsx'

interface TrainerIntroProps {
  readonly onBike: () => void
  readonly onLater: () => void
  readonly onBack?: (() => void) | undefined
  readonly laterLabel?: string
}

export function TrainerIntro({ onBike, onLater, onBack, laterLabel = 'Set up later' }: TrainerIntroProps) {
  const { info } = usePlatform()
  // no other system asks before an application may use Bluetooth
  const asks = info.platform === 'macos'
  return (
    <StagePage picture={asks ? <BluetoothPrompt /> : <TrainerPicture state="looking" />}>
      <StageHeading>First, your trainer.</StageHeading>
      <StageLead>
        We’ll set up and check your trainer next. You’ll need to be on the bike.
        {asks && ` Your ${deviceWord(info)} will ask you to allow Bluetooth.`}
      </StageLead>
      <StageAnswers onBack={onBack}>
        <StagePrimaryButton onClick={onBike}>I’m on the bike</StagePrimaryButton>
        <Button size="bike" onClick={onLater}>
          {laterLabel}
        </Button>
      </StageAnswers>
    </StagePage>
  )
}

export function IntroStep({ next, back, later = next }: FirstRunStepProps) {
  return <TrainerIntro onBike={next} onLater={later} onBack={back} />
}
