import { formatRelativeDay } from '#core/base/day-words.ts'
import { Button } from '../../../kit/Button.tsx'
import { useToday } from '../../../kit/hooks/use-clock.tsx'
import { Screen } from '../../../kit/Screen.tsx'
import { Surface } from '../../../kit/Surface.tsx'
import { Text } from '../../../kit/Text.tsx'
import { useWay } from '../../../parts/way/way.ts'
import { ChangeList } from './ChangeList.tsx'
import { ChangesContent } from './ChangesContent.tsx'
import type { ChangeLogEntry } from './change-log-entry.ts'
import { groupChangesByMonth } from './group-changes-by-month.ts'
import { useChangesList } from './use-changes-list.ts'
import styles from './WhatChangedScreen.module.css'

/** Changes of the usual week were not kept before. */
const scheduleChangesSince = '2026-11-13'

export function WhatChangedScreen() {
  const openYou = useWay().to({ screen: 'you' })
  const { read } = useChangesList()
  return (
    <Screen
      titleId="what-changed-title"
      title="What changed"
      width="text"
      kicker={
        <Button variant="ghost" flush="start" onClick={openYou}>
          ‹ You
        </Button>
      }
      lead="Your numbers, your goal, your plan and your schedule, each change with its date."
    >
      <Surface as="section" aria-label="Changes, newest first">
        <ChangesContent read={read} emptyAction={<Button onClick={openYou}>Back to You</Button>}>
          {(entries) => <Months entries={entries} />}
        </ChangesContent>
      </Surface>
    </Screen>
  )
}

function Months({ entries }: { readonly entries: readonly ChangeLogEntry[] }) {
  const today = useToday()
  return (
    <div className={styles.months}>
      {groupChangesByMonth(entries).map(({ month, changes }) => (
        <section key={changes[0]?.id} aria-label={month}>
          <h2>{month}</h2>
          <ChangeList label={`Changes in ${month}`} changes={changes} />
        </section>
      ))}
      <Text size="small" tone="quiet">
        Changes to your schedule before {formatRelativeDay(scheduleChangesSince, today)} aren’t listed.
      </Text>
    </div>
  )
}
