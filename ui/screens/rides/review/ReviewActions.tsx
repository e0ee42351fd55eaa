import { useState } from 'react'
import type { RideWithSamples } from '#core/contract/records/ride-records.ts'
import { Button } from '../../../kit/Button.tsx'
import { Row } from '../../../kit/Layout.tsx'
import { FailedNotice } from '../../../kit/operations/FailedNotice.tsx'
import { useOperations } from '../../../kit/operations/use-operations.ts'
import { usePlatform } from '../../../parts/services/use-platform.tsx'
import { ReportProblemButton } from '../../settings/index.ts'
import { DeleteRideDialog } from './DeleteRideDialog.tsx'
import { ExportNotice } from './ExportNotice.tsx'
import styles from './ReviewActions.module.css'
import { useDeletedRide } from './use-deleted-ride.ts'

/** What can fail, in the order in which it is told. */
const actions = [
  { key: 'export', operation: 'exportRide', failure: 'Couldn’t save the file' },
  { key: 'reveal', operation: 'revealExport', failure: 'Couldn’t show the file' },
  { key: 'delete', operation: 'deleteRide', failure: 'Couldn’t delete the ride' },
] as const
const [exporting, revealing, deleting] = actions

/** What can be done with a ride: taken along as a file, or deleted. */
export function ReviewActions(props: {
  readonly ride: RideWithSamples
  /** The ride with every second, which may have to be loaded first. */
  readonly whole: () => Promise<RideWithSamples>
  readonly onBack: () => void
  readonly onDeleted: () => void
}) {
  const { ride, whole, onBack, onDeleted } = props
  const { rides, files } = usePlatform()
  const { run, isPending, errorOf } = useOperations()
  const [savedName, setSavedName] = useState<string>()
  const [asksToDelete, setAsksToDelete] = useState(false)
  const { id: rideId, workoutId } = ride

  async function exportRide(): Promise<void> {
    setSavedName(undefined)
    const result = await run({ ...exporting, rideId }, async () => {
      // the format's vocabulary is as large as the rest of the page
      const { rideFile } = await import('./ride-export.ts')
      const { name, bytes } = rideFile(await whole())
      return files.saveFile(name, bytes)
    })
    if (result.ok) setSavedName(result.value)
  }
  async function deleteRide(): Promise<void> {
    const result = await run({ ...deleting, rideId }, () => rides.delete(rideId))
    setAsksToDelete(false)
    if (result.ok) onDeleted()
  }
  useDeletedRide(rideId, () => {
    if (!isPending('delete')) onDeleted()
  })

  return (
    <>
      {actions.map(({ key, failure }) => (
        <FailedNotice key={key} failure={failure} error={errorOf(key)} />
      ))}
      <Row as="footer" wrap gap={3}>
        <Button variant="ghost" flush="start" className={styles.back} onClick={onBack}>
          ‹ Back
        </Button>
        <ReportProblemButton
          where="ride-page"
          variant="ghost"
          ride={{ rideId, ...(workoutId ? { workoutId } : {}) }}
        />
        <Button loading={isPending('export')} onClick={() => void exportRide()}>
          Export…
        </Button>
        <Button variant="dangerOutline" onClick={() => setAsksToDelete(true)}>
          Delete…
        </Button>
      </Row>
      {asksToDelete && (
        <DeleteRideDialog
          ride={ride}
          isPending={isPending('delete')}
          onDelete={deleteRide}
          onClose={() => setAsksToDelete(false)}
        />
      )}
      <ExportNotice
        name={savedName}
        isRevealing={isPending('reveal')}
        onReveal={(name) => void run({ ...revealing, rideId }, () => files.revealSavedFile(name))}
        onDismiss={() => setSavedName(undefined)}
      />
    </>
  )
}
