import { useState } from 'react'
import type { BedSide } from '#core/contract/records/integration-records.ts'
import { Button } from '../../../kit/Button.tsx'
import { Dialog } from '../../../kit/dialog/Dialog.tsx'
import { DialogActions } from '../../../kit/dialog/DialogActions.tsx'
import { Stack } from '../../../kit/Layout.tsx'
import { Text } from '../../../kit/Text.tsx'
import { ProblemNotice } from '../cards/ProblemNotice.tsx'
import { BedSidePicker } from './BedSidePicker.tsx'

/** The other half of the bed: its nights take the place of those that came in. */
export function ChangeSideDialog(props: {
  readonly side: BedSide | undefined
  readonly busy: boolean
  readonly error: string | undefined
  readonly onUse: (side: BedSide) => void
  readonly onCancel: () => void
}) {
  const { side, busy, error, onUse, onCancel } = props
  const [picked, setPicked] = useState(side)
  const isOther = picked !== undefined && picked !== side
  return (
    <Dialog
      title="Change side"
      trackAs="Change side"
      closeButton={false}
      dismissible={!busy}
      onClose={onCancel}
    >
      <Stack gap={4}>
        <BedSidePicker value={picked} onChange={setPicked} />
        {/* keeps its room, so that nothing jumps with the choice */}
        <Text size="small" tone="soft" style={{ visibility: isOther ? 'visible' : 'hidden' }}>
          Ormelo deletes {side ? `the ${side} side’s nights` : 'the nights it has'} from every device, then
          gets the {picked ?? 'other'} side’s.
        </Text>
        <ProblemNotice error={error} />
      </Stack>
      <DialogActions>
        <Button size="dialog" disabled={busy} onClick={onCancel}>
          Cancel
        </Button>
        <Button
          variant="primary"
          size="dialog"
          loading={busy}
          disabled={!isOther}
          onClick={() => isOther && onUse(picked)}
        >
          {picked ? `Use the ${picked} side` : 'Use this side'}
        </Button>
      </DialogActions>
    </Dialog>
  )
}
