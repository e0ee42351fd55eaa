import { weekdayNames } from '#core/base/day-words.ts'
import { formatRideMinutes } from '#core/words/durations.ts'
import { type RidingDays, weekdaysOf } from './riding-days.ts'
import styles from './WeekPicture.module.css'

/** As high as a bar gets. */
const longestMinutes = 120

/** The rider's week as seven columns, each as high as its day is long. */
export function WeekPicture({ days }: { readonly days: RidingDays }) {
  const words = weekdaysOf(days).map((day) => `${weekdayNames[day]} ${formatRideMinutes(days.get(day)!)}`)
  return (
    <div
      role="img"
      aria-label={words.length > 0 ? `Your week: ${words.join(', ')}` : 'Your week: no rides yet'}
      className={styles.week}
    >
      {weekdayNames.map((name, weekday) => {
        const minutes = days.get(weekday)
        return (
          <div key={name} className={styles.day} data-rides={minutes !== undefined || undefined}>
            <span className={styles.length}>{minutes && formatRideMinutes(minutes)}</span>
            <span className={styles.track}>
              <i style={{ transform: `scaleY(${(minutes ?? 0) / longestMinutes})` }} />
            </span>
            <b>{name.slice(0, 1)}</b>
          </div>
        )
      })}
    </div>
  )
}
