import { Button } from '../../../kit/Button.tsx'
import { Surface } from '../../../kit/Surface.tsx'
import { ChangeList } from './ChangeList.tsx'
import { ChangesContent } from './ChangesContent.tsx'
import styles from './NewestChangesCard.module.css'
import type { ChangesRead } from './use-changes-list.ts'

export interface NewestChangesCardProps {
  readonly read: ChangesRead
  readonly onOpenChanges?: (() => void) | undefined
}

const shown = 3

export function NewestChangesCard({ read, onOpenChanges }: NewestChangesCardProps) {
  return (
    <Surface as="section" title="What changed" titleId="you-changes">
      <ChangesContent read={read}>
        {(entries) => (
          <div className={styles.newest}>
            <ChangeList compact label="The newest changes" changes={entries.slice(0, shown)} />
            {onOpenChanges && <Button onClick={onOpenChanges}>See all changes ›</Button>}
          </div>
        )}
      </ChangesContent>
    </Surface>
  )
}
