import { Check, X } from 'lucide-react'
import type { ReactNode } from 'react'
import { Button } from '../../../kit/Button.tsx'
import { classes } from '../../../kit/classes.ts'
import { VisuallyHidden } from '../../../kit/VisuallyHidden.tsx'
import styles from './CheckLines.module.css'
import type { ControlState, TrainerCheckState } from './trainer-check.ts'

interface CheckLinesProps {
  readonly check: TrainerCheckState
  readonly strapName: string | undefined
  readonly onRetry: () => void
  readonly onChooseAnother: () => void
}

export function CheckLines({ check, strapName, onRetry, onChooseAnother }: CheckLinesProps) {
  const { power, cadence, heartRate, control } = check
  const noPower = check.noPower && !power
  return (
    <ul className={styles.lines} aria-label="The check">
      <CheckRow
        label="Power"
        ok={power}
        failed={noPower}
        state={power ? 'Reading' : noPower ? 'Nothing yet' : 'Waiting'}
        fix={
          noPower && (
            <>
              <p>
                Pedal a little harder to wake it. Still nothing: close the trainer maker’s app on your phone,
                since a trainer talks to one app at a time.
              </p>
              <Button onClick={onChooseAnother}>Choose another trainer</Button>
            </>
          )
        }
      />
      <CheckRow label="Cadence" ok={cadence} state={cadence ? 'Reading' : 'Waiting'} />
      {control.at !== 'none' && <ControlRow control={control} onRetry={onRetry} />}
      {strapName === undefined ? (
        <CheckRow label="Heart rate" optional state="No strap. Power is enough." />
      ) : (
        <CheckRow
          label={`Heart rate${strapName && `, from ${strapName}`}`}
          ok={heartRate}
          state={heartRate ? 'Reading' : 'Waiting'}
        />
      )}
    </ul>
  )
}

function ControlRow(props: { readonly control: ControlState; readonly onRetry: () => void }) {
  const { control, onRetry } = props
  const refused = control.at === 'refused'
  const again = refused && control.tries > 1
  const fix = refused
    ? again
      ? 'Still not working. Close the trainer maker’s app on your phone too, then try again.'
      : 'Close the trainer maker’s app on your phone, then try again.'
    : control.at === 'trying' &&
      control.isStuck &&
      'No answer from the trainer yet. Close the trainer maker’s app on your phone, then try again.'
  return (
    <CheckRow
      label="Ormelo can set your trainer’s power"
      ok={control.at === 'works'}
      failed={refused}
      state={control.at === 'works' ? 'Works' : refused ? (again ? 'Tried twice' : 'Didn’t work') : 'Trying'}
      fix={
        fix && (
          <>
            <p>{fix}</p>
            <Button onClick={onRetry}>Try again</Button>
          </>
        )
      }
    />
  )
}

interface CheckRowProps {
  readonly label: string
  readonly ok?: boolean
  readonly failed?: boolean
  /** Neither passed nor missed. */
  readonly optional?: boolean
  readonly state: string
  readonly fix?: ReactNode
}

function CheckRow({ label, ok = false, failed = false, optional = false, state, fix }: CheckRowProps) {
  const outcome = ok ? 'passed' : failed ? 'failed' : 'waiting'
  return (
    <li className={classes(styles.row, !optional && styles[outcome])}>
      <span className={styles.mark} aria-hidden="true">
        {ok && <Check />}
        {failed && <X />}
      </span>
      <span className={styles.label}>
        {label}
        {!optional && <VisuallyHidden>, {outcome}</VisuallyHidden>}
      </span>
      <span className={styles.state}>{state}</span>
      {fix && <div className={styles.fix}>{fix}</div>}
    </li>
  )
}
