import { useMemo } from 'react'
import type { Day } from '#core/base/days.ts'
import type { NightSeries, WellnessDay } from '#core/contract/records/integration-records.ts'
import type { NightsChartDay } from '#core/nights/night-days.ts'
import { sleepTrackers } from '#core/nights/sleep-trackers.ts'
import type { NightTracker } from '#core/nights/tracker-readings.ts'
import { Disclosure } from '../../../kit/Disclosure.tsx'
import { Stack } from '../../../kit/Layout.tsx'
import { LoadingLine } from '../../../kit/LoadingLine.tsx'
import { Notice } from '../../../kit/Notice.tsx'
import { Text } from '../../../kit/Text.tsx'
import { NightSeriesChart } from './NightSeriesChart.tsx'
import { nightSpan, seriesSpan } from './night-span.ts'
import { StagesChart } from './StagesChart.tsx'
import { TrackerScores } from './TrackerScores.tsx'
import { useNightDetail } from './use-night-detail.ts'

interface NightDetailProps {
  readonly night: WellnessDay
  readonly tracker: NightTracker
  readonly day: NightsChartDay
  readonly today: Day
}

const scoresMeta: Readonly<Record<NightTracker, string>> = {
  eight_sleep: 'Sleep score, quality, routine, and Eight Sleep’s own averages',
  oura: 'Readiness and sleep, and what went into them',
  sleep_number: 'Sleep score, and heart rate variability on Sleep Number’s own scale',
}

/** How the night went by the hour, and what the tracker itself makes of it. */
export function NightDetail({ night, tracker, day, today }: NightDetailProps) {
  const reading = useNightDetail(night.id)
  const { name, possessive } = sleepTrackers[tracker]
  if (reading.state === 'loading') {
    return <LoadingLine>Fetching the night from Ormelo’s server…</LoadingLine>
  }
  if (reading.state === 'failed') {
    return (
      <Notice tone="warning" title="Couldn’t fetch this night">
        {reading.message}
      </Notice>
    )
  }
  const { series, summary } = reading.detail
  const hasSeries = Object.values(series).some((part) => part && part.length > 0)
  return (
    <>
      {hasSeries ? (
        <NightCharts series={series} night={night} day={day} />
      ) : (
        <Text tone="soft">
          {name} sends one number for each reading, not how it changed through the night.
        </Text>
      )}
      <Disclosure summary={`${possessive} scores`} meta={scoresMeta[tracker]}>
        <Stack gap={3}>
          <Text size="small" tone="soft">
            These are {possessive} numbers. Nothing on your rides changes because of them.
          </Text>
          <TrackerScores summary={summary} providerName={name} isLastNight={night.day === today} />
        </Stack>
      </Disclosure>
    </>
  )
}

function NightCharts(props: {
  readonly series: NightSeries
  readonly night: WellnessDay
  readonly day: NightsChartDay
}) {
  const { series, night, day } = props
  const [span, measuredSpan] = useMemo(() => {
    const whole = nightSpan(series, night)
    return [whole, seriesSpan(series, whole)]
  }, [series, night])
  return (
    <>
      <StagesChart series={series} span={span} />
      <NightSeriesChart
        title="Heart rate"
        subtitle="the lowest stretch is the resting heart rate"
        readings={series.heartRate}
        span={measuredSpan}
        axis={{ domain: [38, 72], ticks: [40, 50, 60, 70] }}
        unit="bpm"
        tone="heartRate"
        band={day.bands.heartRate}
        cap={220}
        markLowest
      />
      <NightSeriesChart
        title="Heart rate variability (RMSSD)"
        subtitle="low in the first hour, rising as the night goes on"
        readings={series.rmssd}
        span={measuredSpan}
        axis={{ domain: [0, 140], ticks: [0, 50, 100] }}
        unit="ms"
        tone="hrv"
        band={day.bands.hrv}
        cap={140}
      />
      <NightSeriesChart
        title="Breathing rate"
        readings={series.respiratoryRate}
        span={measuredSpan}
        axis={{ domain: [10, 16], ticks: [10, 12, 14, 16] }}
        unit="/min"
        decimals={1}
        tone="breathing"
        band={day.bands.breathing}
        cap={40}
        windowMinutes={120}
        height="short"
      />
    </>
  )
}
