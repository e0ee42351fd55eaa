import { formatOnDay } from '#core/base/day-words.ts'
import { localDateOf } from '#core/base/days.ts'
import type { BaselineReport } from '#core/training/baselines/baseline-report.ts'
import type { MaxHrPeakOffer } from '#core/training/heart/max-heart-rate.ts'
import { Button } from '../../../kit/Button.tsx'
import { FormAlert } from '../../../kit/form/FormAlert.tsx'
import { useToday } from '../../../kit/hooks/use-clock.tsx'
import { Row } from '../../../kit/Layout.tsx'
import { useOperations } from '../../../kit/operations/use-operations.ts'
import { usePlatform } from '../../../parts/services/use-platform.tsx'
import { NumberRow } from './NumberRow.tsx'
import { maxHrSourceWords } from './number-sources.tsx'
import styles from './Question.module.css'
import { ZoneTable } from './ZoneTable.tsx'
import { heartZoneRows } from './zone-rows.ts'

export interface HeartRateRowProps {
  readonly report: BaselineReport | undefined
  readonly onChanged: () => void
}

export function MaxHeartRateRow({ report, onChanged }: HeartRateRowProps) {
  const { baseline } = usePlatform()
  const operations = useOperations()
  const maxHr = report?.maxHr
  const peak = report?.maxHrPeak
  const error = operations.errorOf('maxHr')

  const keepShown = async (bpm: number) => {
    const failure = 'Couldn’t save your max heart rate. Try again'
    const result = await operations.run({ key: 'maxHr', operation: 'setOwnMaxHr', failure }, () =>
      baseline.setOwnMaxHr(bpm),
    )
    if (result.ok) onChanged()
  }
  const answerPeak = async (answer: 'use' | 'keep') => {
    const failure = 'Couldn’t save that. Try again'
    const result = await operations.run({ key: 'maxHrPeak', operation: 'answerMaxHrPeak', failure }, () =>
      baseline.answerMaxHrPeak(answer),
    )
    if (result.ok) onChanged()
  }

  return (
    <NumberRow
      label="Max heart rate"
      unit="bpm"
      value={maxHr?.value}
      unsetWords="Not known yet"
      source={
        maxHr
          ? maxHrSourceWords(maxHr)
          : report && 'Ormelo works out your max heart rate from hard rides with a heart-rate strap.'
      }
      hint={`${report?.historyMaxHr ? `Your rides peak at ${report.historyMaxHr.value} bpm. ` : ''}Use the highest you’ve seen on a hard effort.`}
      actions={
        maxHr?.source === 'history' && (
          <Button loading={operations.isPending('maxHr')} onClick={() => keepShown(maxHr.value)}>
            That’s my max
          </Button>
        )
      }
      onSave={async (bpm) => {
        if (bpm === undefined) return
        await baseline.setOwnMaxHr(bpm)
        operations.dismiss('maxHr')
        onChanged()
      }}
    >
      {(editing) => (
        <>
          {error && <FormAlert>{error}</FormAlert>}
          {peak && (
            <PeakQuestion
              peak={peak}
              busy={operations.isPending('maxHrPeak')}
              error={operations.errorOf('maxHrPeak')}
              onAnswer={answerPeak}
            />
          )}
          {maxHr && (
            <ZoneTable
              kind="heartRate"
              unit="bpm"
              title={`Your heart-rate zones at ${maxHr.value} bpm`}
              zones={heartZoneRows(maxHr.value)}
              from={Math.round(maxHr.value / 2)}
              to={maxHr.value}
              stale={editing}
            />
          )}
        </>
      )}
    </NumberRow>
  )
}

function PeakQuestion({
  peak: { bpm, currentBpm, measuredAt },
  busy,
  error,
  onAnswer,
}: {
  readonly peak: MaxHrPeakOffer
  readonly busy: boolean
  readonly error: string | undefined
  readonly onAnswer: (answer: 'use' | 'keep') => void
}) {
  const today = useToday()
  return (
    <div className={styles.question}>
      <p>
        Your hard rides now reach {bpm} bpm, most recently {formatOnDay(localDateOf(measuredAt), today)}. Make{' '}
        {bpm} bpm your max?
      </p>
      <Row wrap align="Stretch">
        <Button data-track="max-hr-use" loading={busy} onClick={() => onAnswer('use')}>
          Use {bpm} bpm
        </Button>
        <Button data-track="max-hr-keep" disabled={busy} onClick={() => onAnswer('keep')}>
          Keep {currentBpm} bpm
        </Button>
      </Row>
      {error && <FormAlert>{error}</FormAlert>}
    </div>
  )
}
