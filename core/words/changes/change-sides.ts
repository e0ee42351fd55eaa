import { weekdayName } from '../../base/day-words.ts'
import type { ScheduledWorkout } from '../../contract/records/calendar-records.ts'
import type { PlanChange, PlanChangeSide } from '../../contract/records/goal-records.ts'
import { kindWord, minutesOf } from './change-facts.ts'
import { isDropped } from './change-icon.ts'

export interface ChangeSides {
  readonly was: ChangeSideWords
  readonly now: ChangeSideWords
}

export interface ChangeSideWords {
  readonly lead: string
  /** Of the workout. */
  readonly name?: string
}

/** A planned ride before and after a change; a side takes from the calendar what the change left as it was. */
export function changeSides(change: PlanChange, row: ScheduledWorkout | undefined): ChangeSides {
  const { before, after, ftpBefore, ftpAfter } = change
  if (ftpBefore !== undefined && ftpAfter !== undefined) {
    return { was: { lead: `FTP ${ftpBefore} W` }, now: { lead: `FTP ${ftpAfter} W` } }
  }
  const was = sideWords(before, row)
  if (isDropped(change)) return { was, now: { lead: 'Dropped' } }
  const now = sideWords(after, row)
  if (before.date && after.date && before.date !== after.date) {
    return {
      was: { ...was, lead: `${was.lead}, ${weekdayName(before.date)}` },
      now: { ...now, lead: `${now.lead}, ${weekdayName(after.date)}` },
    }
  }
  if (after.targetScale !== undefined) {
    const lower = 100 - Math.round(after.targetScale * 100)
    return { was, now: { ...was, lead: `${was.lead}, every target ${lower}% lower` } }
  }
  return { was, now }
}

function sideWords(side: PlanChangeSide, row: ScheduledWorkout | undefined): ChangeSideWords {
  const kind = kindWord(side) ?? kindWord(row ?? {}) ?? 'ride'
  const durationSeconds = side.durationSeconds ?? row?.durationSeconds
  const minutes = durationSeconds === undefined ? undefined : minutesOf({ durationSeconds })
  const name = side.name ?? row?.name
  return { lead: minutes === undefined ? kind : `${minutes} min ${kind}`, ...(name ? { name } : {}) }
}
