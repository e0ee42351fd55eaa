import { Check } from 'lucide-react'
import type { ReactNode } from 'react'
import type { Day } from '#core/base/days.ts'
import styles from './YouSaidMark.module.css'

interface YouSaidMarkProps {
  readonly children: ReactNode
  /** When, in words. */
  readonly date?: string
  readonly dateTime?: Day
}

/** What the rider answered, as it is kept. */
export function YouSaidMark({ children, date, dateTime }: YouSaidMarkProps) {
  return (
    <p className={styles.mark}>
      <Check size={16} aria-hidden="true" />
      <span>
        {children}
        {date && (
          <>
            {' '}
            <span aria-hidden="true">·</span> {dateTime ? <time dateTime={dateTime}>{date}</time> : date}
          </>
        )}
      </span>
    </p>
  )
}
