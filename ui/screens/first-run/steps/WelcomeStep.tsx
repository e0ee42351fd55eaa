import { LinkButton } from '../../../kit/LinkButton.tsx'
import type { FirstRunStepProps } from '../flow/step-props.ts'
import { BrandDisc } from '../stage/BrandDisc.tsx'
import { StageAnswers, StagePrimaryButton } from '../stage/StageAnswers.tsx'
import { StagePage } from '../stage/StagePage.tsx'
import { StageFine, StageHeading, StageLead } from '../stage/StageWords.tsx'
import styles from './WelcomeStep.module.css'

const planLine = 'Set your goal and schedule'
const ridingLines = ['Find your trainer', planLine, 'Take an easy ride: 20, 30 or 45 minutes']

export function WelcomeStep({ next, signIn, canRide }: FirstRunStepProps) {
  return (
    <StagePage picture={<BrandDisc />} wash="dusk">
      <StageHeading>Welcome to Ormelo</StageHeading>
      <StageLead>The indoor cycling training app for real people</StageLead>
      <ol className={styles.lines} aria-label="What happens next">
        {(canRide ? ridingLines : [planLine]).map((line, index) => (
          <li key={line}>
            <span className={styles.number} aria-hidden="true">
              {index + 1}
            </span>
            {line}
          </li>
        ))}
      </ol>
      <StageAnswers under={canRide && signIn && <AccountLine onSignIn={signIn} />}>
        <StagePrimaryButton onClick={next}>Get started</StagePrimaryButton>
      </StageAnswers>
    </StagePage>
  )
}

export function AccountLine({ onSignIn }: { readonly onSignIn: () => void }) {
  return (
    <StageFine>
      You don’t need an account to ride. Already have one? <LinkButton onClick={onSignIn}>Sign in</LinkButton>
    </StageFine>
  )
}
