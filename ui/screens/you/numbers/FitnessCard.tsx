import { Notice } from '../../../kit/Notice.tsx'
import { Surface } from '../../../kit/Surface.tsx'
import styles from './FitnessCard.module.css'
import { FtpRow } from './FtpRow.tsx'
import { HrvRow } from './HrvRow.tsx'
import { MaxHeartRateRow } from './MaxHeartRateRow.tsx'
import { RestingHeartRateRow } from './RestingHeartRateRow.tsx'
import { useBaselineReport } from './use-baseline-report.ts'
import { WeightRow } from './WeightRow.tsx'

/** The numbers that the rider is trained from. */
export function FitnessCard({ onChanged }: { readonly onChanged: () => void }) {
  const { report, failed, retry } = useBaselineReport()
  // what is worked out decides how tall each row is, so nothing stands below it before
  const isAwaited = !report && !failed
  return (
    <Surface as="section" title="Your fitness" titleId="you-fitness">
      <div className={styles.rows}>
        <FtpRow report={report} isAwaited={isAwaited} onChanged={onChanged} />
        {failed && (
          <div>
            <Notice tone="error" title="Couldn’t load your max and resting heart rate." onRetry={retry} />
          </div>
        )}
        {!isAwaited && (
          <>
            <MaxHeartRateRow report={report} onChanged={onChanged} />
            <WeightRow onChanged={onChanged} />
            <RestingHeartRateRow report={report} onChanged={onChanged} />
            <HrvRow />
          </>
        )}
      </div>
    </Surface>
  )
}
