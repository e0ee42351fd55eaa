import { useMountEffect } from '../../../kit/hooks/use-mount-effect.ts'
import { usePlatform } from '../../../parts/services/use-platform.tsx'
import { deviceWord } from '../../../parts/sign-in/device-word.ts'
import type { FirstRunStepProps } from '../flow/step-props.ts'
import { useFirstRunRecorder } from '../flow/use-first-run-recorder.ts'
import { StageAnswers, StagePrimaryButton } from '../stage/StageAnswers.tsx'
import { StagePage } from '../stage/StagePage.tsx'
import { StageHeading, StageLead } from '../stage/StageWords.tsx'
import { AccountLine } from './WelcomeStep.tsx'

export function OpenStep({ next, signIn }: FirstRunStepProps) {
  const { info } = usePlatform()
  const record = useFirstRunRecorder()
  useMountEffect(() => {
    record('first-run.open', { arm: 'A' })
  })
  return (
    <StagePage centered>
      <StageHeading big>First, your trainer.</StageHeading>
      <StageLead>
        Plug it in and turn the pedals to wake it. Ormelo finds it over Bluetooth
        {info.platform === 'macos' ? `, so your ${deviceWord(info)} will ask you to allow that.` : '.'}
      </StageLead>
      <StageAnswers under={signIn && <AccountLine onSignIn={signIn} />}>
        <StagePrimaryButton onClick={next}>Find my trainer</StagePrimaryButton>
      </StageAnswers>
    </StagePage>
  )
}
