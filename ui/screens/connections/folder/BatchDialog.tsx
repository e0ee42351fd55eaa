import { useState } from 'react'
import { errorMessageOf } from '#core/base/errors.ts'
import type { ArrivalBatch, FolderArrival } from '#core/contract/records/session-state.ts'
import { Button } from '../../../kit/Button.tsx'
import { ConfirmDialog } from '../../../kit/dialog/ConfirmDialog.tsx'
import { Dialog } from '../../../kit/dialog/Dialog.tsx'
import { useMountEffect } from '../../../kit/hooks/use-mount-effect.ts'
import { Row, Stack } from '../../../kit/Layout.tsx'
import { ListRows } from '../../../kit/list/ListRows.tsx'
import { useUnits } from '../../../parts/services/use-units.ts'
import { ProblemNotice } from '../cards/ProblemNotice.tsx'
import { ArrivalRow, type ArrivalWays } from './ArrivalRow.tsx'
import { arrivalCounts, broughtWords } from './arrival-words.ts'

interface BatchDialogProps extends ArrivalWays {
  /** As it is now: some of it may have been taken back. */
  readonly batch: ArrivalBatch
  readonly load: (
    offset: number,
    limit: number,
  ) => Promise<{ readonly items: readonly FolderArrival[]; readonly total: number }>
  readonly onUndo: (arrivalId: string) => Promise<void>
  readonly onUndoAll: () => Promise<void>
  readonly onClose: () => void
}

const pageLength = 50
/** The most that one question may ask for. */
const longestPage = 200

/** All that came in together, to be taken back one by one or whole. */
export function BatchDialog({ batch, load, onUndo, onUndoAll, onClose, ...ways }: BatchDialogProps) {
  const { clock } = useUnits()
  const [items, setItems] = useState<readonly FolderArrival[]>([])
  const [total, setTotal] = useState(batch.total)
  /** How far the batch was read: what can't be read is missing among the items. */
  const [end, setEnd] = useState(0)
  const [isLoading, setLoading] = useState(true)
  const [problem, setProblem] = useState<string>()
  const [undoingAll, setUndoingAll] = useState<{ readonly brought: string; readonly isRunning?: boolean }>()

  const attempt = async (work: () => Promise<void>) => {
    setProblem(undefined)
    try {
      await work()
    } catch (error) {
      setProblem(errorMessageOf(error))
    }
  }
  const read = async (offset: number, limit: number) => {
    const page = await load(offset, limit)
    setItems((known) => (offset === 0 ? page.items : [...known, ...page.items]))
    setTotal(page.total)
    setEnd(offset + limit)
  }
  const readMore = async () => {
    setLoading(true)
    await attempt(() => read(end, pageLength))
    setLoading(false)
  }
  /** As many as are listed, in as many questions as they take. */
  const refresh = async () => {
    for (let offset = 0; offset < end; offset += longestPage) {
      await read(offset, Math.min(longestPage, end - offset))
    }
  }
  const undoAll = async (brought: string) => {
    setUndoingAll({ brought, isRunning: true })
    await attempt(async () => {
      await onUndoAll()
      await refresh()
    })
    setUndoingAll(undefined)
  }
  useMountEffect(() => void readMore())
  const left = broughtWords(batch)

  return (
    <Dialog
      size="wide"
      title="Came in together"
      trackAs="Came in together"
      description={arrivalCounts(batch, clock)}
      onClose={onClose}
    >
      <Stack gap={4}>
        <ProblemNotice error={problem} />
        <ListRows density="compact" aria-label="Files">
          {items.map((arrival) => (
            <ArrivalRow
              key={arrival.id}
              {...ways}
              arrival={arrival}
              onUndo={(id) =>
                void attempt(async () => {
                  await onUndo(id)
                  await refresh()
                })
              }
            />
          ))}
        </ListRows>
        <Row wrap justify="Between">
          {end < total ? (
            <Button loading={isLoading} onClick={() => void readMore()}>
              Show more
            </Button>
          ) : (
            <span />
          )}
          {left !== '' && (
            <Button variant="ghost" flush="end" onClick={() => setUndoingAll({ brought: left })}>
              Undo all
            </Button>
          )}
        </Row>
      </Stack>
      {undoingAll && (
        <ConfirmDialog
          title="Undo all of them?"
          trackAs="Undo all of them?"
          description={`Remove the ${undoingAll.brought} these files made? The files stay where they are.`}
          primary={{ label: 'Undo all', onClick: () => void undoAll(undoingAll.brought) }}
          secondary={{ label: 'Cancel', onClick: () => setUndoingAll(undefined) }}
          busy={undoingAll.isRunning}
        />
      )}
    </Dialog>
  )
}
