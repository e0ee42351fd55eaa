import type { FirstRunStepProps } from '../flow/step-props.ts'
import { BrandDisc } from '../stage/BrandDisc.tsx'
import { StageAnswers, StagePrimaryButton } from '../stage/StageAnswers.tsx'
import { StagePage } from '../stage/StagePage.tsx'
import { StageHeading } from '../stage/StageWords.tsx'

/** The end of a run on a computer that can't ride. */
export function HeadingStep({ next, back }: FirstRunStepProps) {
  return (
    <StagePage picture={<BrandDisc />} wash="dusk">
      <StageHeading>Your first week is ready</StageHeading>
      <StageAnswers onBack={back}>
        <StagePrimaryButton onClick={next}>Next</StagePrimaryButton>
      </StageAnswers>
    </StagePage>
  )
}
