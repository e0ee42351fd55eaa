import type { PlanSchedule } from '#core/contract/records/calendar-records.ts'
import type { Lever } from '../sheets/lever-words.ts'
import type { WeekSheet } from './week-sheet.ts'

/** The dialog that a lever opens; those of the plan need one. */
export function sheetOfLever(lever: Lever, active: PlanSchedule | undefined): WeekSheet | undefined {
  switch (lever) {
    case 'usual':
      return { kind: 'usual' }
    case 'off':
      return { kind: 'break' }
    case 'ill':
      return { kind: 'ill', doctor: false }
    case 'injured':
      return { kind: 'injured' }
    case 'shift':
    case 'days':
    case 'stop':
      return active && { kind: lever, schedule: active }
  }
}
