import { Notice } from '../../../kit/Notice.tsx'
import { Surface } from '../../../kit/Surface.tsx'
import styles from './FitnessCard.module.css'
import { FtpRow } from './FtpRow.tsx'
import { HrvRow } from './HrvRow.tsx'
import { MaxHeartRateRow } from './MaxHeartRateRow.tsx'
import { RestingHeartRateRow } from './RestingHeartRateRow.tsx'
import { useBaselineReport } from './use-baseline-report.ts'
import { WeightRow } from './WeightRow.tsx'

export interface FitnessCardProps {
  readonly onOpenNights?: (() => void) | undefined
  readonly onChanged: () => void
}

/** The numbers that the rider is trained from. */
export function FitnessCard({ onOpenNights, onChanged }: FitnessCardProps) {
  const { report, failed, retry } = useBaselineReport()
  return (
    <Surface as="section" title="Your fitness" titleId="you-fitness">
      <div className={styles.rows}>
        <FtpRow report={report} onChanged={onChanged} />
        {failed && (
          <Notice tone="error" title="Couldn't load your max and resting heart rate." onRetry={retry} />
        )}
        <MaxHeartRateRow report={report} onChanged={onChanged} />
        <WeightRow onChanged={onChanged} />
        <RestingHeartRateRow report={report} onChanged={onChanged} onOpenNights={onOpenNights} />
        <HrvRow />
      </div>
    </Surface>
  )
}
