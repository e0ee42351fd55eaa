import { useId } from 'react'
import { shortWeekdayNames, weekdayNames } from '#core/base/day-words.ts'
import { groupBy } from '#core/base/group-by.ts'
import type { PlanWeek } from '#core/contract/records/plan-records.ts'
import { planWeekFacts } from '#core/words/plans.ts'
import { Chip } from '../../../kit/Chip.tsx'
import { classes } from '../../../kit/classes.ts'
import { Disclosure } from '../../../kit/Disclosure.tsx'
import { Group } from '../../../kit/Group.tsx'
import { Paragraphs } from './Paragraphs.tsx'
import { PlanDayItem } from './PlanDayItem.tsx'
import styles from './PlanWeekRow.module.css'

/** One week of a plan, a column for each day. */
export function PlanWeekRow({ week }: { readonly week: PlanWeek }) {
  const id = useId()
  const byDay = groupBy(week.items, (item) => item.day)
  return (
    <section className={styles.week} aria-labelledby={id}>
      <div className={styles.head}>
        <h2 id={id}>{week.name}</h2>
        <p>{planWeekFacts(week)}</p>
        {week.isRecovery && <Chip tone="muted">Recovery</Chip>}
      </div>
      {weekdayNames.map((name, day) => {
        const items = byDay.get(day)?.toSorted((a, b) => a.position - b.position) ?? []
        return (
          <Group
            key={name}
            aria-label={name}
            className={classes(styles.day, items.length === 0 && styles.rest)}
          >
            <span className={styles.name} aria-hidden="true">
              {shortWeekdayNames[day]}
            </span>
            {items.length === 0 ? 'Rest' : items.map((item) => <PlanDayItem key={item.id} item={item} />)}
          </Group>
        )
      })}
      {(week.description || week.tips) && (
        <div className={styles.about}>
          <Disclosure summary="About this week">
            <div className={styles.words}>
              <Paragraphs text={week.description} />
              {week.tips && (
                <>
                  <b>Tip</b>
                  <Paragraphs text={week.tips} />
                </>
              )}
            </div>
          </Disclosure>
        </div>
      )}
    </section>
  )
}
