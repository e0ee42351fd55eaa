import type { FirstWeekRow } from '../../../parts/first-week/first-week-words.ts'
import { ZoneDot } from '../../../parts/marks/ZoneDot.tsx'
import styles from './FirstWeekList.module.css'

/** The first week, day by day. */
export function FirstWeekList({ days }: { readonly days: readonly FirstWeekRow[] }) {
  return (
    <ul className={styles.days} aria-label="This week">
      {days.map(({ key, when, small, ride, state }) => (
        <li key={key} data-rest={ride ? undefined : true}>
          <span>
            <b>{when}</b>
            {small && <small>{small}</small>}
          </span>
          {ride ? (
            <span>
              <ZoneDot zone={ride.zone} /> {ride.words}
              {ride.name && (
                <>
                  {' · '}
                  <em>{ride.name}</em>
                </>
              )}
            </span>
          ) : (
            <span>Rest</span>
          )}
          {state && <span className={styles.state}>{state}</span>}
        </li>
      ))}
    </ul>
  )
}
