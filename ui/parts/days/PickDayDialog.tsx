import { type ReactNode, useState } from 'react'
import { formatRelativeShortDate } from '#core/base/day-words.ts'
import type { Day } from '#core/base/days.ts'
import { Button } from '../../kit/Button.tsx'
import { Dialog } from '../../kit/dialog/Dialog.tsx'
import { DialogActions } from '../../kit/dialog/DialogActions.tsx'
import { DialogFoot } from '../../kit/dialog/DialogFoot.tsx'
import { Stack } from '../../kit/Layout.tsx'
import { FailedNotice } from '../../kit/operations/FailedNotice.tsx'
import { useOperations } from '../../kit/operations/use-operations.ts'
import { PickDay, type PickDayProps } from './PickDay.tsx'
import styles from './PickDayDialog.module.css'

interface PickDayDialogProps<T> extends Omit<PickDayProps, 'label' | 'value' | 'onPick'> {
  readonly title: ReactNode
  readonly trackAs: string
  readonly description: string
  readonly words?: ReactNode
  /** What happens to the ride, as in "Move to Friday". */
  readonly verb: 'Add' | 'Move'
  readonly track: string
  readonly operation: string
  readonly failure: string
  readonly save: (day: Day) => Promise<T>
  readonly onSaved: (value: T, day: Day) => void
  readonly onClose: () => void
}

/** Asks for the day of a ride and puts it there. */
export function PickDayDialog<T>(props: PickDayDialogProps<T>) {
  const { verb, today, failure } = props
  const { run, isPending, errorOf, dismiss } = useOperations()
  const [day, setDay] = useState<Day>()
  const isSaving = isPending('save')
  const error = errorOf('save')

  const save = async (picked: Day) => {
    const result = await run({ key: 'save', operation: props.operation, failure }, () => props.save(picked))
    if (result.ok) props.onSaved(result.value, picked)
  }

  return (
    <Dialog
      size="paused"
      title={props.title}
      trackAs={props.trackAs}
      description={props.description}
      closeButton={false}
      dismissible={!isSaving}
      onClose={props.onClose}
    >
      <Stack gap={4} className={styles.body}>
        {props.words && <p>{props.words}</p>}
        <PickDay
          {...props}
          label={`${verb} to`}
          value={day}
          onPick={(picked) => {
            dismiss('save')
            setDay(picked)
          }}
        />
      </Stack>
      <DialogFoot>
        <FailedNotice failure={failure} title={`${failure}. Try again.`} error={error} />
        <DialogActions>
          <Button size="dialog" disabled={isSaving} onClick={props.onClose}>
            Cancel
          </Button>
          <Button
            size="dialog"
            variant="primary"
            disabled={!day}
            loading={isSaving}
            data-track={props.track}
            onClick={() => day && save(day)}
          >
            {day ? `${verb} to ${formatRelativeShortDate(day, today)}` : verb}
          </Button>
        </DialogActions>
      </DialogFoot>
    </Dialog>
  )
}
