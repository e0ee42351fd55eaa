import { useState } from 'react'
import type { Day } from '#core/base/days.ts'
import type { WellnessDay } from '#core/contract/records/integration-records.ts'
import type { NightsChartDay } from '#core/nights/night-days.ts'
import { nightFields } from '#core/nights/night-fields.ts'
import { findCorrection, type NightsData } from '#core/nights/nights-data.ts'
import { trackerTells } from '#core/nights/sleep-trackers.ts'
import type { NightTracker } from '#core/nights/tracker-readings.ts'
import { trackerUseWords } from '#core/words/night-trackers.ts'
import { Button } from '../../../kit/Button.tsx'
import { EmptyState } from '../../../kit/EmptyState.tsx'
import { Row } from '../../../kit/Layout.tsx'
import { useOperations } from '../../../kit/operations/use-operations.ts'
import { Text } from '../../../kit/Text.tsx'
import { usePlatform } from '../../../parts/services/use-platform.tsx'
import { useUnits } from '../../../parts/services/use-units.ts'
import type { OpenRide } from '../charts/RideMarks.tsx'
import { NightDetail } from '../detail/NightDetail.tsx'
import { RawNightSheet } from '../detail/RawNightSheet.tsx'
import { ReadingsCard } from '../readings/ReadingsCard.tsx'
import { tiles } from '../readings/tracker-tiles.ts'
import { MarkNightWrong } from './MarkNightWrong.tsx'
import { RideLine } from './RideLine.tsx'

interface TrackerNightProps {
  readonly tracker: NightTracker
  readonly day: NightsChartDay
  readonly data: NightsData
  readonly today: Day
  readonly onOpenRide: OpenRide
}

const missingWords: Readonly<Record<NightTracker, string>> = {
  eight_sleep: 'Eight Sleep has nothing for this night. The bed may have been empty, or the Pod off.',
  oura: 'Oura has nothing for this night. Your ring may have been off, or its app not synced yet.',
  sleep_number: 'Sleep Number has nothing for this night. Your side of the bed may have been empty.',
}

/** One night as one tracker recorded it. */
export function TrackerNight(props: TrackerNightProps) {
  const { tracker, day, onOpenRide } = props
  const { night } = day
  if (night) return <Recorded {...props} night={night} />
  return (
    <>
      <RideLine day={day} onOpen={onOpenRide} />
      <EmptyState title="No night recorded">{missingWords[tracker]}</EmptyState>
    </>
  )
}

function Recorded(props: TrackerNightProps & { readonly night: WellnessDay }) {
  const { tracker, day, data, today, night, onOpenRide } = props
  const { clock } = useUnits()
  const [isRawOpen, setRawOpen] = useState(false)
  return (
    <>
      <Row wrap gap={4}>
        <RideLine day={day} onOpen={onOpenRide} />
        <Button onClick={() => setRawOpen(true)}>All data</Button>
      </Row>
      <ReadingsCard
        label="The night"
        readings={nightFields
          .filter((field) => trackerTells(tracker, field))
          .map((field) => tiles[field](night, day, clock))}
      />
      <Mark tracker={tracker} night={night} data={data} />
      <Text size="small" tone="soft">
        {trackerUseWords(data, tracker, night.day, today)}
      </Text>
      <NightDetail night={night} tracker={tracker} day={day} today={today} />
      {isRawOpen && <RawNightSheet night={night} tracker={tracker} onClose={() => setRawOpen(false)} />}
    </>
  )
}

function Mark(props: {
  readonly tracker: NightTracker
  readonly night: WellnessDay
  readonly data: NightsData
}) {
  const { tracker, night, data } = props
  const { nights } = usePlatform()
  const { run, isPending, errorOf } = useOperations()
  return (
    <MarkNightWrong
      tracker={tracker}
      correction={findCorrection(data, tracker, night.day)}
      busy={isPending('mark')}
      error={errorOf('mark')}
      onMark={(reason, note) => {
        const spec = { key: 'mark', operation: 'markNightWrong', failure: 'Couldn’t mark this night' }
        const mark = { provider: tracker, day: night.day, reason, ...(note ? { note } : {}) }
        void run(spec, () => nights.markWrong(mark))
      }}
      onCountAgain={() => {
        const failure = 'Couldn’t count this night again'
        const spec = { key: 'mark', operation: 'countNightAgain', failure }
        void run(spec, () => nights.countAgain(tracker, night.day))
      }}
    />
  )
}
