import type { WellnessDay } from '../contract/records/integration-records.ts'

/** What a tracker may tell of a night, besides how long the rider slept. */
export type NightFact =
  | 'stages'
  | 'hrv'
  | 'restingHeartRate'
  | 'breathing'
  | 'timing'
  | 'latency'
  | 'tossAndTurns'
  | 'snoring'
  | 'sleepDebt'
  | 'temperature'

/** What is told of a night: its name in the records, and what a tracker has to send for it. All tell the time asleep. */
const fields = {
  asleep: { name: 'sleepSeconds', needs: undefined },
  deep: { name: 'deepSeconds', needs: 'stages' },
  rem: { name: 'remSeconds', needs: 'stages' },
  light: { name: 'lightSeconds', needs: 'stages' },
  awake: { name: 'awakeSeconds', needs: 'stages' },
  latency: { name: 'latencyAsleepSeconds', needs: 'latency' },
  timing: { name: 'sleepStart', needs: 'timing' },
  hrv: { name: 'hrvMs', needs: 'hrv' },
  heartRate: { name: 'restingHeartRate', needs: 'restingHeartRate' },
  breathing: { name: 'respiratoryRate', needs: 'breathing' },
  tossAndTurns: { name: 'tossAndTurns', needs: 'tossAndTurns' },
  snoring: { name: 'snoreSeconds', needs: 'snoring' },
  sleepDebt: { name: 'sleepDebtSeconds', needs: 'sleepDebt' },
  bedTemp: { name: 'bedTempC', needs: 'temperature' },
  roomTemp: { name: 'roomTempC', needs: 'temperature' },
} as const satisfies Readonly<
  Record<string, { readonly name: keyof WellnessDay; readonly needs: NightFact | undefined }>
>

export type NightField = keyof typeof fields
/** The numbers among them: each has a usual range. */
export type NumberField = Exclude<NightField, 'timing'>

type NumberName = (typeof fields)[NumberField]['name']
type NightNumbers = { readonly [Name in NumberName]?: number | undefined }

export const nightFields = Object.keys(fields) as readonly NightField[]
export const numberFields = nightFields.filter((field) => field !== 'timing')

export function nightNumber(night: NightNumbers, field: NumberField): number | undefined {
  return night[fields[field].name]
}

export function isTold(night: WellnessDay, field: NightField): boolean {
  return night[fields[field].name] !== undefined
}

export function neededFact(field: NightField): NightFact | undefined {
  return fields[field].needs
}
