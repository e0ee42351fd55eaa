import { addDays, type Day } from '#core/base/days.ts'
import type { ScheduledWorkout } from '#core/contract/records/calendar-records.ts'
import { plannedActivityLabel } from '#core/words/activities.ts'
import { classes } from '../../../kit/classes.ts'
import { zoneColorVar } from '../../../parts/marks/zone-color.ts'
import styles from './PlanWeekBars.module.css'
import type { PlanWeekModel } from './plan-weeks.ts'

const tallestMinutes = 120
/** The shortest rides still show their colour. */
const lowestPct = 12

/** A week's rides, one bar each, as far as they were ridden. */
export function PlanWeekBars(props: { readonly week: PlanWeekModel; readonly today: Day }) {
  const { week, today } = props
  return (
    <span className={styles.bars} aria-hidden="true">
      {week.rows
        .filter(({ status }) => status !== 'skipped')
        .map((row) => (
          <i
            key={row.id}
            className={classes(
              styles.bar,
              row.status !== 'done' && (row.date < today ? styles.missed : styles.coming),
            )}
            style={barStyle(row, heightPct(row))}
          />
        ))}
    </span>
  )
}

/** The shape of a week from Monday to Sunday, with its days of rest. */
export function WeekLoadStrip({ week: { monday, rows } }: { readonly week: PlanWeekModel }) {
  return (
    <span className={styles.strip} aria-hidden="true">
      {Array.from({ length: 7 }, (_, index) => addDays(monday, index)).map((day) => {
        const row = rows.find(({ date, status }) => date === day && status !== 'skipped')
        return row ? (
          <i key={day} className={styles.bar} style={barStyle(row, Math.max(lowestPct, heightPct(row)))} />
        ) : (
          <i key={day} className={styles.rest} />
        )
      })}
    </span>
  )
}

function heightPct({ durationSeconds = 0 }: ScheduledWorkout): number {
  return Math.round((Math.min(tallestMinutes, durationSeconds / 60) / tallestMinutes) * 100)
}

function barStyle(row: ScheduledWorkout, height: number) {
  return { height: `${height}%`, color: zoneColorVar(plannedActivityLabel(row).zone) }
}
