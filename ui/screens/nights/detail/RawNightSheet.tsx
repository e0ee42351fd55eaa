import { type ReactNode, useState } from 'react'
import type { WellnessDay } from '#core/contract/records/integration-records.ts'
import { sleepTrackers } from '#core/nights/sleep-trackers.ts'
import type { NightTracker } from '#core/nights/tracker-readings.ts'
import { formatNightOf } from '#core/words/night-formats.ts'
import { Dialog } from '../../../kit/dialog/Dialog.tsx'
import { LoadingLine } from '../../../kit/LoadingLine.tsx'
import { Notice } from '../../../kit/Notice.tsx'
import { useUnits } from '../../../parts/services/use-units.ts'
import styles from './RawNightSheet.module.css'
import {
  type RawSeries,
  rawKindOf,
  rawNumberText,
  rawScalarText,
  rawSizeWords,
  rawTimeText,
  seriesSummaryText,
} from './raw-values.ts'
import { useNightDetail } from './use-night-detail.ts'

interface RawNightSheetProps {
  readonly night: WellnessDay
  readonly tracker: NightTracker
  readonly onClose: () => void
}

/** Everything a tracker told of a night, as it told it. */
export function RawNightSheet({ night, tracker, onClose }: RawNightSheetProps) {
  const reading = useNightDetail(night.id)
  return (
    <Dialog
      size="detail"
      title={formatNightOf(night.day)}
      description={`Everything ${sleepTrackers[tracker].name} reported for this night, under its own names.`}
      trackAs="night-detail"
      onClose={onClose}
    >
      {reading.state === 'loading' && <LoadingLine>Fetching the night from Ormelo’s server…</LoadingLine>}
      {reading.state === 'failed' && (
        <Notice tone="error" title="Couldn’t fetch this night">
          {reading.message}
        </Notice>
      )}
      {reading.state === 'here' && <Fields fields={Object.entries(reading.detail.raw)} />}
    </Dialog>
  )
}

function Fields({ fields }: { readonly fields: readonly (readonly [string, unknown])[] }) {
  return (
    <dl className={styles.fields}>
      {fields.map(([name, value]) => (
        <div key={name} className={styles.field}>
          <dt>{name}</dt>
          <dd>
            <Value value={value} />
          </dd>
        </div>
      ))}
    </dl>
  )
}

function Value({ value }: { readonly value: unknown }) {
  const { clock } = useUnits()
  const shown = rawKindOf(value)
  switch (shown.kind) {
    case 'text':
      return shown.text
    case 'series':
      return (
        <Folded summary={seriesSummaryText(shown.series, clock)} track="data-series">
          {() => <SeriesTable series={shown.series} />}
        </Folded>
      )
    case 'table':
      return (
        <Folded summary={rawSizeWords(value)} track="data-branch">
          {() => (
            <Table
              head={shown.keys}
              rows={shown.rows.map((row) => shown.keys.map((key) => rawScalarText(row[key])))}
            />
          )}
        </Folded>
      )
    case 'fields':
      return (
        <Folded summary={rawSizeWords(value)} track="data-branch">
          {() => <Fields fields={shown.fields} />}
        </Folded>
      )
  }
}

/** What is folded away is not drawn: a night may hold thousands of values. */
function Folded(props: {
  readonly summary: string
  readonly track: string
  readonly children: () => ReactNode
}) {
  const { summary, track, children } = props
  const [open, setOpen] = useState(false)
  return (
    <>
      <button
        type="button"
        className={styles.summary}
        aria-expanded={open}
        data-track={track}
        onClick={() => setOpen(!open)}
      >
        <span aria-hidden="true">›</span> {summary}
      </button>
      {open && <div className={styles.content}>{children()}</div>}
    </>
  )
}

function SeriesTable({ series }: { readonly series: RawSeries }) {
  const { clock } = useUnits()
  return (
    <Table
      head={['Time', 'Value']}
      rows={series.map(([time, value]) => [rawTimeText(time, clock), rawNumberText(value)])}
    />
  )
}

function Table(props: { readonly head: readonly string[]; readonly rows: readonly (readonly string[])[] }) {
  return (
    <table className={styles.table}>
      <thead>
        <tr>
          {props.head.map((name) => (
            <th key={name} scope="col">
              {name}
            </th>
          ))}
        </tr>
      </thead>
      <tbody>
        {props.rows.map((cells, row) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: the rows never move
          <tr key={row}>
            {cells.map((cell, column) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: nor do their cells
              <td key={column}>{cell}</td>
            ))}
          </tr>
        ))}
      </tbody>
    </table>
  )
}
