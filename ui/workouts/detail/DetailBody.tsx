import { heartStepTargets } from '#core/training/heart-step-targets.ts'
import { usePlatform } from '../../kit/hooks/use-platform.tsx'
import { LinkButton } from '../../kit/LinkButton.tsx'
import { Prerequisites } from '../before-riding/Prerequisites.tsx'
import { FitLines } from '../similar/FitLines.tsx'
import { LengthChooser } from '../similar/LengthChooser.tsx'
import type { WorkoutDetailSheetProps } from './detail-props.ts'
import { QuestionAnswers } from './QuestionAnswers.tsx'
import type { DetailSheet } from './use-detail-sheet.ts'
import { WorkoutPicture } from './WorkoutPicture.tsx'

/** What the workout is and asks. */
export function DetailBody({
  sheet,
  props: { planned, adding, onPairStrap, onSetMaxHeartRate },
}: {
  readonly sheet: DetailSheet
  readonly props: WorkoutDetailSheetProps
}) {
  const { baseline } = usePlatform()
  const { shown, rider, ramp, question, picked, canVary, canRide, rideStart } = sheet
  const { workout, basedOn } = shown
  const { fit } = planned ?? {}
  const held = workout.steps.find((step) => step.kind === 'heart')
  return (
    <>
      {question && <QuestionAnswers question={question} />}
      {workout.ownerId && (
        <p>
          {basedOn ? (
            <>
              Based on <em>{basedOn}</em>
            </>
          ) : (
            'Your workout'
          )}
        </p>
      )}
      {workout.description && <p>{workout.description}</p>}
      {adding?.fitLines && adding.fitLines.length > 0 && <FitLines lines={adding.fitLines} />}
      {fit && !picked && fit.lines.length > 0 && (
        <FitLines
          lines={fit.lines}
          action={
            !fit.fit.fits &&
            canVary && <LinkButton onClick={sheet.showSimilar}>Find a shorter version</LinkButton>
          }
        />
      )}
      {held && workout.lengths && workout.lengths.length > 1 && (
        <LengthChooser lengths={workout.lengths} value={workout.id} onChange={shown.pickLength} />
      )}
      <WorkoutPicture workout={workout} ramp={ramp} rider={rider} />
      {held && canRide && (
        <Prerequisites
          isTest={workout.test === 'heart'}
          hasStrap={rideStart.hasStrap}
          hasMaxHeartRate={rider.maxHeartRateBpm !== undefined}
          startWatts={heartStepTargets(held, rider.ftpWatts).startWatts}
          maxHeartRateRef={rideStart.maxHeartRateRef}
          onConnectStrap={rideStart.connectStrap}
          onSaveMaxHeartRate={baseline.setOwnMaxHr}
          onPairStrap={onPairStrap}
          onSetMaxHeartRate={onSetMaxHeartRate}
        />
      )}
    </>
  )
}
