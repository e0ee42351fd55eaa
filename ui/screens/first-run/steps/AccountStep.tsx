import { CreateAccountForm } from '../../../parts/sign-in/CreateAccountForm.tsx'
import type { FirstRunStepProps } from '../flow/step-props.ts'
import { BrandDisc } from '../stage/BrandDisc.tsx'
import { StagePage } from '../stage/StagePage.tsx'
import { StageHeading } from '../stage/StageWords.tsx'

export function AccountStep({ next }: FirstRunStepProps) {
  return (
    <StagePage picture={<BrandDisc />} wash="dusk">
      <StageHeading focus={false}>Keep your rides</StageHeading>
      <CreateAccountForm onLater={next} />
    </StagePage>
  )
}
