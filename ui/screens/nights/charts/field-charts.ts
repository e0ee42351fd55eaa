import type { ComponentType } from 'react'
import type { NightField } from '#core/nights/night-fields.ts'
import type { NightChartProps } from './chart-props.ts'
import {
  BedTemperatureChart,
  BreathingRateChart,
  HrvChart,
  OvernightHeartRateChart,
  RoomTemperatureChart,
} from './measure-charts.tsx'
import { FallAsleepChart, SleepDebtChart, SnoringChart, TossAndTurnsChart } from './NightBarChart.tsx'
import { SleepChart } from './SleepChart.tsx'
import { SleepTimingChart } from './SleepTimingChart.tsx'

/** What draws many nights of a thing that trackers tell. */
export const fieldCharts = {
  deep: SleepChart,
  timing: SleepTimingChart,
  latency: FallAsleepChart,
  hrv: HrvChart,
  heartRate: OvernightHeartRateChart,
  breathing: BreathingRateChart,
  tossAndTurns: TossAndTurnsChart,
  snoring: SnoringChart,
  sleepDebt: SleepDebtChart,
  bedTemp: BedTemperatureChart,
  roomTemp: RoomTemperatureChart,
} as const satisfies Partial<Record<NightField, ComponentType<NightChartProps>>>
