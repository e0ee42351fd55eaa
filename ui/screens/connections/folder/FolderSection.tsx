import { useState } from 'react'
import { errorMessageOf } from '#core/base/errors.ts'
import type { ArrivalBatch } from '#core/contract/records/session-state.ts'
import type { WatchedFolders } from '#platform/services-record.ts'
import { useObservableValue } from '../../../kit/hooks/use-observable-value.ts'
import { ProblemNotice } from '../cards/ProblemNotice.tsx'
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
  const [problem, setProblem] = useState<string>()
  const [batch, setBatch] = useState<ArrivalBatch>()
  const [isChoosing, setChoosing] = useState(false)
  const [isBringing, setBringing] = useState(false)
  if (!status) return null

  const run = (work: () => Promise<void>) => {
    setProblem(undefined)
    work().catch((error: unknown) => setProblem(errorMessageOf(error)))
  }
  return (
    <>
      <ProblemNotice error={problem} onDismiss={() => setProblem(undefined)} />
      <FolderCard
        {...ways}
        status={status}
        reader={reader}
        choosing={isChoosing}
        onChoose={() => {
          setChoosing(true)
          run(() => folders.choose().finally(() => setChoosing(false)))
        }}
        onWatchingChange={(on) => run(() => folders.setWatching(on))}
        onZwiftChange={(on) => run(() => folders.setWatchingZwift(on))}
        bringing={isBringing}
        onBringBacklog={() => {
          setBringing(true)
          run(() => folders.bringBacklog().finally(() => setBringing(false)))
        }}
        onUndo={(id) => run(() => folders.undo(id))}
        onFindWorkouts={() => run(() => openLink(workoutsPage))}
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
