import { useState } from 'react'
import type { ArrivalBatch } from '#core/contract/records/session-state.ts'
import type { WatchedFolders } from '#platform/services-record.ts'
import { useObservableValue } from '../../../kit/hooks/use-observable-value.ts'
import { useOperations } from '../../../kit/operations/use-operations.ts'
import { cardFailure, ProblemNotice } from '../cards/ProblemNotice.tsx'
import { useImportReader } from '../imports/use-import-reader.ts'
import type { ArrivalWays } from './ArrivalRow.tsx'
import { BatchDialog } from './BatchDialog.tsx'
import { FolderCard } from './FolderCard.tsx'

interface FolderSectionProps extends ArrivalWays {
  readonly folders: WatchedFolders
  /** Opens a web address in the browser. */
  readonly openLink: (address: string) => Promise<void>
}

const workoutsPage = 'https://whatsonzwift.com/workouts#user-plans'

export function FolderSection({ folders, openLink, ...ways }: FolderSectionProps) {
  const status = useObservableValue(folders.status)
  const reader = useImportReader()
  const { run, isPending, errorOf, dismiss } = useOperations<'folder' | 'choose' | 'bring'>()
  const [batch, setBatch] = useState<ArrivalBatch>()
  if (!status) return null

  const act = (operation: string, work: () => Promise<void>, key: 'folder' | 'choose' | 'bring' = 'folder') =>
    void run({ key, errorSlot: 'folder', operation, failure: cardFailure }, work)
  return (
    <>
      <ProblemNotice error={errorOf('folder')} onDismiss={() => dismiss('folder')} />
      <FolderCard
        {...ways}
        status={status}
        reader={reader}
        choosing={isPending('choose')}
        onChoose={() => act('chooseFolder', folders.choose, 'choose')}
        onWatchingChange={(on) => act('watchFolder', () => folders.setWatching(on))}
        onZwiftChange={(on) => act('watchZwift', () => folders.setWatchingZwift(on))}
        bringing={isPending('bring')}
        onBringBacklog={() => act('bringBacklog', folders.bringBacklog, 'bring')}
        onUndo={(id) => act('undoArrival', () => folders.undo(id))}
        onFindWorkouts={() => act('openWorkoutsPage', () => openLink(workoutsPage))}
        onShowBatch={setBatch}
      />
      {batch && (
        <BatchDialog
          {...ways}
          batch={status.batches.find(({ id }) => id === batch.id) ?? batch}
          load={(offset, limit) => folders.batch(batch.id, offset, limit)}
          onUndo={folders.undo}
          onUndoAll={() => folders.undoBatch(batch.id)}
          onClose={() => setBatch(undefined)}
        />
      )}
    </>
  )
}
