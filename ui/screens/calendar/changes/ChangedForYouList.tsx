import { useId } from 'react'
import { type Day, mondayOf } from '#core/base/days.ts'
import type { EntityId } from '#core/base/ids.ts'
import {
  type ChangeHistoryGroup,
  type ChangeHistoryItem,
  historyCount,
} from '#core/words/changes/change-history.ts'
import { Button } from '../../../kit/Button.tsx'
import { Icon } from '../../../kit/Icon.tsx'
import { LinkButton } from '../../../kit/LinkButton.tsx'
import { Notice } from '../../../kit/Notice.tsx'
import { Surface } from '../../../kit/Surface.tsx'
import { Text } from '../../../kit/Text.tsx'
import { useWay } from '../../../parts/way/way.ts'
import { ChangedForYouItem } from './ChangedForYouItem.tsx'
import styles from './ChangedForYouList.module.css'

export interface ChangedForYouListProps {
  readonly groups: readonly ChangeHistoryGroup[]
  readonly monday: Day
  /** The change or group whose undo is under way. */
  readonly pending: EntityId | undefined
  readonly failed: EntityId | undefined
  readonly onUndo: (item: ChangeHistoryItem) => void
  readonly onUndoAll: (group: ChangeHistoryGroup) => void
  readonly onWhy?: (item: ChangeHistoryItem) => void
}

/** What Ormelo changed in this week's plan, and the way back. */
export function ChangedForYouList(props: ChangedForYouListProps) {
  const { groups, monday } = props
  const openKinds = useWay().to({ screen: 'settings', sheet: 'planChanges' })
  const titleId = useId()
  return (
    <Surface as="section" padding="sm" aria-labelledby={titleId}>
      <Text id={titleId} as="h2" size="subheading">
        Changed for you <span className={styles.count}>{historyCount(groups, monday)}</span>
      </Text>
      <ol className={styles.list}>
        {groups.map((group) =>
          group.groupId && group.heading ? (
            <li key={group.groupId}>
              <Group {...props} group={group} groupId={group.groupId} />
            </li>
          ) : (
            <Items key={group.items[0]?.change.id} {...props} items={group.items} />
          ),
        )}
      </ol>
      {openKinds && (
        <p className={styles.kinds}>
          <LinkButton onClick={openKinds}>Change what Ormelo may do without asking</LinkButton>
        </p>
      )}
    </Surface>
  )
}

function Group(
  props: ChangedForYouListProps & { readonly group: ChangeHistoryGroup; readonly groupId: EntityId },
) {
  const { group, groupId, pending, failed, onUndoAll } = props
  const headingId = useId()
  const { undoAll } = group
  return (
    <>
      <h3 id={headingId} className={styles.heading}>
        {group.heading}
      </h3>
      <ol className={styles.list} aria-labelledby={headingId}>
        <Items {...props} items={group.items} />
      </ol>
      {undoAll && (
        <Button
          variant="ghost"
          flush="start"
          data-track="undo-group"
          loading={pending === groupId}
          disabled={pending !== undefined}
          onClick={() => onUndoAll(group)}
        >
          <Icon name="undo" /> {undoAll}
        </Button>
      )}
      {failed === groupId && (
        <Notice
          tone="error"
          title="Couldn’t undo that."
          action={
            <Button disabled={pending !== undefined} onClick={() => onUndoAll(group)}>
              Try again
            </Button>
          }
        />
      )}
    </>
  )
}

function Items(props: ChangedForYouListProps & { readonly items: readonly ChangeHistoryItem[] }) {
  const { items, monday, pending, failed, onUndo, onWhy } = props
  return items.map((item) => (
    <ChangedForYouItem
      key={item.change.id}
      item={item}
      isOfWeek={mondayOf(item.day) === monday}
      undoing={pending === item.change.id}
      failed={failed === item.change.id}
      busy={pending !== undefined}
      onUndo={onUndo}
      onWhy={onWhy}
    />
  ))
}
