import { WhySection } from '../../../parts/why/WhyDialog.tsx'
import { WhySheet } from '../../../parts/why/WhySheet.tsx'
import { heartTestExplainer } from './heart-test-explainer.ts'

export function HeartTestHowTo(props: {
  readonly maxHeartRateBpm: number | undefined
  readonly onClose: () => void
}) {
  return (
    <WhySheet why={heartTestExplainer(props.maxHeartRateBpm)} onClose={props.onClose}>
      <WhySection label="How to ride it">
        <p>
          Take the test every week or two, when you are rested: at the same time of day, with the same fan and
          the same drink. The targets stay the same between tests, so the watts can be compared.
        </p>
      </WhySection>
      <WhySection label="Your max heart rate">
        <p>
          Stage 3 should feel hard. If it feels easy, your max heart rate may be set too low, and the results
          suggest raising it by 5 bpm. A changed max gives new targets for the next test.
        </p>
      </WhySection>
    </WhySheet>
  )
}
