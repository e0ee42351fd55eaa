import { ArrowRight } from 'lucide-react'
import { useId } from 'react'
import { orLog } from '#core/base/or-log.ts'
import { mainStepWatts } from '#core/training/workouts/main-step-watts.ts'
import type { FirstRide } from '#platform/rider/first-rides.ts'
import { Button } from '../../../kit/Button.tsx'
import { FormAlert } from '../../../kit/form/FormAlert.tsx'
import { SwitchRow } from '../../../kit/form/SwitchRow.tsx'
import { useObservableValue } from '../../../kit/hooks/use-observable-value.ts'
import { LoadingLine } from '../../../kit/LoadingLine.tsx'
import { WorkoutProfile } from '../../../parts/profile/WorkoutProfile.tsx'
import { usePlatform } from '../../../parts/services/use-platform.tsx'
import type { FirstRunStepProps } from '../flow/step-props.ts'
import { useFirstRunRecorder } from '../flow/use-first-run-recorder.ts'
import { useSetupCarry } from '../flow/use-setup-carry.ts'
import { ChoiceGroup } from '../stage/ChoiceGroup.tsx'
import { StageAnswers, StagePrimaryButton } from '../stage/StageAnswers.tsx'
import { StagePage } from '../stage/StagePage.tsx'
import { StageHeading, StageLead } from '../stage/StageWords.tsx'
import styles from './FirstRideStep.module.css'
import { useFirstRide } from './use-first-ride.ts'

/** The rider's first ride: an easy one, or the ramp test that they booked for today. */
export function FirstRideStep({ back, onRide, pickLibrary }: FirstRunStepProps) {
  const { athlete, onboarding } = usePlatform()
  const { ftpWatts } = useObservableValue(athlete.settings)
  const record = useFirstRunRecorder()
  const carry = useSetupCarry()
  const heading = useId()
  const choices = useFirstRide()
  const { rides, chosen, isRampTest, ergIntro } = choices
  const watts = chosen && !isRampTest ? mainStepWatts(chosen.workout.steps, ftpWatts) : undefined

  const start = () => {
    if (!chosen) return
    const ergMinutes = ergIntro === true
    record('ride.first-start', { minutes: chosen.minutes, ergMinutes, test: isRampTest })
    if (isRampTest) record('test.ridden', { when: 'today' })
    void orLog(onboarding.keepRunAnswers({ ergMinutes }), '[ormelo:ui] keeping the ride’s answers failed')
    onRide?.(chosen.workout, undefined, { firstRide: true, ergIntro: ergMinutes })
  }

  return (
    <StagePage
      carry={carry}
      wash="warm"
      picture={chosen && <RidePicture ride={chosen} isRampTest={isRampTest} watts={watts} />}
    >
      <StageHeading id={heading}>
        {isRampTest ? 'Your first ride: the ramp test' : 'Your first ride'}
      </StageHeading>
      {!isRampTest && <StageLead>Steady and easy.</StageLead>}
      {rides && rides.length > 0 && (
        <ChoiceGroup
          mode="one"
          labelledBy={heading}
          track="first-ride-length"
          value={chosen && String(chosen.minutes)}
          onChange={(minutes) => choices.choose(Number(minutes))}
          options={rides.map((ride) => ({
            value: String(ride.minutes),
            title: titleOf(ride, isRampTest),
            meaning: ride.short ? `A short version of ${ride.name}` : ride.name,
          }))}
        />
      )}
      {!isRampTest && pickLibrary && (
        <Button variant="ghost" flush="start" className={styles.library} onClick={pickLibrary}>
          Pick from the library
          <ArrowRight size={18} aria-hidden="true" />
        </Button>
      )}
      {watts !== undefined && <p>Most of it at {watts} W, which should feel easy.</p>}
      {ergIntro !== undefined && (
        <SwitchRow
          label="Start with two minutes to get to know ERG"
          description="In ERG, Ormelo holds your power at the number on screen, whatever gear you’re in."
          checked={ergIntro}
          onChange={choices.setErgIntro}
          track="erg-minutes"
        />
      )}
      {choices.error && <FormAlert>{choices.error}</FormAlert>}
      {!choices.error && rides?.length === 0 && <NoRide isComing={choices.isLibraryComing} />}
      <StageAnswers onBack={back}>
        <StagePrimaryButton onClick={start} disabled={!chosen || !onRide}>
          Start riding
        </StagePrimaryButton>
      </StageAnswers>
    </StagePage>
  )
}

function NoRide({ isComing }: { readonly isComing: boolean }) {
  if (isComing) return <LoadingLine>The library is on its way. Your ride shows here in a moment.</LoadingLine>
  return <FormAlert>The library has no easy ride yet.</FormAlert>
}

interface RidePictureProps {
  readonly ride: FirstRide
  readonly isRampTest: boolean
  readonly watts: number | undefined
}

function RidePicture({ ride, isRampTest, watts }: RidePictureProps) {
  return (
    <div className={styles.picture}>
      <p className={styles.title}>
        {titleOf(ride, isRampTest)} · <i>{ride.name}</i>
      </p>
      <WorkoutProfile steps={ride.workout.steps} size="large" />
      {watts !== undefined && <p>Most of it at {watts} W</p>}
    </div>
  )
}

function titleOf({ minutes }: FirstRide, isRampTest: boolean): string {
  return isRampTest ? 'Ramp test' : `${minutes} min steady`
}
