import { Button } from '../../../kit/Button.tsx'
import { Surface } from '../../../kit/Surface.tsx'
import { useWay } from '../../../parts/way/way.ts'
import { ChangeList } from './ChangeList.tsx'
import { ChangesContent } from './ChangesContent.tsx'
import styles from './NewestChangesCard.module.css'
import type { ChangesRead } from './use-changes-list.ts'

const shown = 3

export function NewestChangesCard({ read }: { readonly read: ChangesRead }) {
  const openChanges = useWay().to({ screen: 'changes' })
  return (
    <Surface as="section" title="What changed" titleId="you-changes">
      <ChangesContent read={read}>
        {(entries) => (
          <div className={styles.newest}>
            <ChangeList compact label="The newest changes" changes={entries.slice(0, shown)} />
            {openChanges && <Button onClick={openChanges}>See all changes ›</Button>}
          </div>
        )}
      </ChangesContent>
    </Surface>
  )
}
