import { formatShortDate } from '#core/base/day-words.ts'
import { type Day, type Instant, localDateOf } from '#core/base/days.ts'
import type { BaselineReport } from '#core/training/baselines/baseline-report.ts'
import type { SiteOffer } from '#core/training/ftp/site-offer.ts'
import { importSourceName } from '#core/words/import-sources.ts'
import { importedWeightWords } from '#core/words/measures.ts'
import { Button } from '../../../kit/Button.tsx'
import { FormAlert } from '../../../kit/form/FormAlert.tsx'
import { Row } from '../../../kit/Layout.tsx'
import { YouSaidMark } from '../../../parts/marks/YouSaidMark.tsx'
import { useUnits } from '../../../parts/services/use-units.ts'
import { ftpFromRidesWords } from './ftp-from-rides-words.ts'
import styles from './Question.module.css'

export interface UsedFtp {
  readonly watts: number
  readonly at: Instant
}

interface FtpFromRidesNoteProps {
  readonly baseline: BaselineReport
  readonly today: Day
  /** Absent while the rider has set none. */
  readonly ftpWatts?: number | undefined
  /** What the rider took over on this visit. */
  readonly used?: UsedFtp | undefined
  readonly busy: boolean
  readonly error?: string | undefined
  /** Nothing while the proposal can't be answered. */
  readonly onUse?: (() => void) | undefined
  readonly onSiteOffer: (answer: 'use' | 'keep') => void
}

/** What the rides say about the rider's FTP, and the better number that they or another app offer. */
export function FtpFromRidesNote(props: FtpFromRidesNoteProps) {
  const { baseline, today, ftpWatts, used, busy, error, onUse, onSiteOffer } = props
  const { siteOffer, proposal } = baseline
  return (
    <div className={styles.question}>
      <p>{ftpFromRidesWords(baseline, today, ftpWatts)}</p>
      {used && (
        <YouSaidMark date={formatShortDate(localDateOf(used.at), today)} dateTime={localDateOf(used.at)}>
          You used {used.watts} W
        </YouSaidMark>
      )}
      {siteOffer ? (
        <SiteOfferQuestion offer={siteOffer} busy={busy} onAnswer={onSiteOffer} />
      ) : (
        proposal &&
        !used &&
        onUse && (
          <Row wrap align="Stretch">
            <Button data-track="ftp-use" loading={busy} onClick={onUse}>
              Use {proposal.proposedWatts} W
            </Button>
          </Row>
        )
      )}
      {error && <FormAlert>{error}</FormAlert>}
    </div>
  )
}

function SiteOfferQuestion({
  offer: { source, ftpWatts, weightKg },
  busy,
  onAnswer,
}: {
  readonly offer: SiteOffer
  readonly busy: boolean
  readonly onAnswer: FtpFromRidesNoteProps['onSiteOffer']
}) {
  const { weightUnit } = useUnits()
  const parts = [
    ...(ftpWatts === undefined ? [] : [`${ftpWatts} W`]),
    ...(weightKg === undefined ? [] : [importedWeightWords(weightKg, weightUnit)]),
  ]
  const them = parts.length > 1 ? 'them' : 'it'
  return (
    <>
      <p>
        {importSourceName(source)} has you at {parts.join(' and ')}. Use {them} here?
      </p>
      <Row wrap align="Stretch">
        <Button loading={busy} onClick={() => onAnswer('use')}>
          Use {them}
        </Button>
        <Button disabled={busy} onClick={() => onAnswer('keep')}>
          Not now
        </Button>
      </Row>
    </>
  )
}
