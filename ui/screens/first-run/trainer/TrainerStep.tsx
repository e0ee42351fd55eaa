import { useDevicesOpen } from '../../../parts/services/use-devices.ts'
import type { FirstRunStepProps } from '../flow/step-props.ts'
import { StagePage } from '../stage/StagePage.tsx'
import { TrainerSearch } from './TrainerSearch.tsx'

export function TrainerStep({ next, back, later }: Pick<FirstRunStepProps, 'next' | 'back' | 'later'>) {
  useDevicesOpen()
  return (
    <StagePage>
      <TrainerSearch onChosen={next} onBack={back} onLater={later} />
    </StagePage>
  )
}
