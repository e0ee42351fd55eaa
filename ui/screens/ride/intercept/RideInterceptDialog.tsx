import { useId } from 'react'
import { formatLongDate, weekdayName } from '#core/base/day-words.ts'
import type { Day } from '#core/base/days.ts'
import type { WorkoutStep } from '#core/contract/records/workout-records.ts'
import { Button } from '../../../kit/Button.tsx'
import { Dialog } from '../../../kit/dialog/Dialog.tsx'
import { FormAlert } from '../../../kit/form/FormAlert.tsx'
import { Row, Stack } from '../../../kit/Layout.tsx'
import { RideMark } from '../../../parts/marks/RideMark.tsx'
import { WorkoutProfile } from '../../../parts/profile/WorkoutProfile.tsx'
import { WhyButton } from '../../../parts/why/WhyButton.tsx'
import styles from './RideInterceptDialog.module.css'

export type InterceptChoice = 'suggested' | 'tapped'

export interface InterceptRide {
  readonly name: string
  readonly line?: string
  readonly steps?: readonly WorkoutStep[]
}

interface RideInterceptDialogProps {
  readonly date: Day
  readonly dayChanged?: boolean
  readonly question?: string
  readonly line?: string
  readonly suggested: InterceptRide
  readonly tapped: InterceptRide
  readonly pending?: InterceptChoice
  readonly error?: string
  readonly onRide: (choice: InterceptChoice) => void
  readonly onWhy?: () => void
  readonly onCancel: () => void
}

/** Stops a rider whose day or plan has moved on since the ride was shown, and asks which one to ride. */
export function RideInterceptDialog(props: RideInterceptDialogProps) {
  const { date, dayChanged = false, suggested, pending, error } = props
  const errorId = useId()
  const title = dayChanged ? `It’s ${weekdayName(date)} now.` : (props.question ?? `Ride ${suggested.name}?`)
  return (
    <Dialog
      size="ask"
      title={title}
      kicker={formatLongDate(date)}
      trackAs="ride-intercept"
      closeButton={false}
      dismissible={pending === undefined}
      onClose={props.onCancel}
    >
      <Stack gap={3}>
        {props.line && <p>{props.line}</p>}
        {(['suggested', 'tapped'] as const).map((choice) => {
          const ride = props[choice]
          return (
            <Button
              key={choice}
              variant={choice === 'suggested' ? 'primary' : 'secondary'}
              className={styles.ride}
              data-track={`ride-${choice}`}
              loading={pending === choice}
              disabled={pending !== undefined}
              aria-describedby={error ? errorId : undefined}
              onClick={() => props.onRide(choice)}
            >
              <span className={styles.picture}>
                {ride.steps && ride.steps.length > 0 ? (
                  <WorkoutProfile steps={ride.steps} size="small" />
                ) : (
                  <RideMark />
                )}
              </span>
              <span className={styles.words}>
                <span>
                  Ride <em>{ride.name}</em>
                  {choice === 'tapped' && dayChanged && ' instead'}
                </span>
                {ride.line && <span className={styles.line}>{ride.line}</span>}
              </span>
            </Button>
          )
        })}
        {error && <FormAlert id={errorId}>{error}</FormAlert>}
        <Row gap={1} align="Stretch" justify="End">
          {props.onWhy && <WhyButton withWord disabled={pending !== undefined} onClick={props.onWhy} />}
          <Button disabled={pending !== undefined} onClick={props.onCancel}>
            Cancel
          </Button>
        </Row>
      </Stack>
    </Dialog>
  )
}
