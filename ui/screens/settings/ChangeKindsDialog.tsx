import { LockKeyhole } from 'lucide-react'
import { useState } from 'react'
import { formatShortDate } from '#core/base/day-words.ts'
import type { Day } from '#core/base/days.ts'
import type { ChangeKind } from '#core/contract/records/goal-records.ts'
import type { StandingAnswers } from '#core/contract/records/schedule-views.ts'
import { Button } from '../../kit/Button.tsx'
import { Dialog } from '../../kit/dialog/Dialog.tsx'
import { DialogActions } from '../../kit/dialog/DialogActions.tsx'
import { DialogFoot } from '../../kit/dialog/DialogFoot.tsx'
import { SwitchRow } from '../../kit/form/SwitchRow.tsx'
import { Stack } from '../../kit/Layout.tsx'
import { Notice } from '../../kit/Notice.tsx'
import type { OperationResult } from '../../kit/operations/run-operation.ts'
import { Text } from '../../kit/Text.tsx'
import styles from './ChangeKindsDialog.module.css'
import { standingKinds } from './standing-kinds.ts'

interface ChangeKindsDialogProps {
  /** Nothing until it is loaded. */
  readonly standing: StandingAnswers | undefined
  readonly loadFailed: boolean
  readonly onRetryLoad: () => void
  readonly onSet: (kind: ChangeKind, on: boolean) => Promise<OperationResult<void>>
  readonly noPlan: boolean
  readonly today: Day
  readonly onClose: () => void
}

interface Setting {
  readonly kind: ChangeKind
  readonly on: boolean
}

export function ChangeKindsDialog(props: ChangeKindsDialogProps) {
  const { standing, today, onClose } = props
  const [saving, setSaving] = useState<Setting>()
  const [failed, setFailed] = useState<Setting>()
  const set = async (setting: Setting) => {
    setFailed(undefined)
    setSaving(setting)
    const { ok } = await props.onSet(setting.kind, setting.on)
    setSaving(undefined)
    if (!ok) setFailed(setting)
  }
  return (
    <Dialog title="Which changes may happen without asking?" trackAs="kinds-dialog" onClose={onClose}>
      <Stack gap={4}>
        {!standing && props.loadFailed && (
          <Notice tone="error" onRetry={props.onRetryLoad}>
            Your switches didn’t load.
          </Notice>
        )}
        {props.noPlan && <Text tone="soft">These apply once you start a plan.</Text>}
        {standingKinds.map(({ kind, label, example, done }) => {
          const isSaving = saving?.kind === kind
          const lastUsed = standing?.lastUsed[kind]
          return (
            <Stack key={kind}>
              <SwitchRow
                label={label}
                description={
                  <>
                    {example}
                    {lastUsed && (
                      <span className={styles.last}>
                        Ormelo last {done} {formatShortDate(lastUsed, today)}
                      </span>
                    )}
                  </>
                }
                checked={isSaving ? saving.on : (standing?.[kind] ?? false)}
                disabled={!standing || (saving !== undefined && !isSaving)}
                pending={isSaving}
                onChange={(on) => void set({ kind, on })}
              />
              {failed?.kind === kind && (
                <Notice
                  tone="error"
                  title="Couldn’t save that."
                  action={<Button onClick={() => void set(failed)}>Try again</Button>}
                />
              )}
            </Stack>
          )
        })}
        <p className={styles.promise}>
          <LockKeyhole size={16} aria-hidden="true" />
          Ormelo always asks before it adds a riding day or more minutes, changes your plan’s weeks or dates
          or your goal, or touches a ride you put on the calendar yourself.
        </p>
        <DialogFoot>
          <DialogActions>
            <Button variant="primary" size="dialog" onClick={onClose}>
              Done
            </Button>
          </DialogActions>
        </DialogFoot>
      </Stack>
    </Dialog>
  )
}
