import { heartStepTargets } from '#core/training/heart/heart-step-targets.ts'
import { dayFitLines } from '#core/words/usual-week.ts'
import { RadioChoice } from '../../../kit/form/RadioChoice.tsx'
import { LinkButton } from '../../../kit/LinkButton.tsx'
import { Text } from '../../../kit/Text.tsx'
import { Prerequisites } from '../before-riding/Prerequisites.tsx'
import { FitLines } from '../similar/FitLines.tsx'
import { lengthChipText } from '../similar/similarity-words.ts'
import styles from './DetailBody.module.css'
import type { WorkoutDetailSheetProps } from './detail-props.ts'
import { QuestionAnswers } from './QuestionAnswers.tsx'
import type { DetailSheet } from './use-detail-sheet.ts'
import { WorkoutPicture } from './WorkoutPicture.tsx'

/** What the workout is and asks. */
export function DetailBody({
  sheet,
  props: { workout: opened, planned, adding },
}: {
  readonly sheet: DetailSheet
  readonly props: WorkoutDetailSheetProps
}) {
  const { shown, rider, ramp, question, picked, canVary, canRide, rideStarter } = sheet
  const { workout, basedOn } = shown
  const { fit } = planned ?? {}
  // they are about the workout as it was opened
  const fitLines = (workout.id === opened.id && adding?.fitLines) || []
  const held = workout.steps.find((step) => step.kind === 'heart')
  return (
    <>
      {question && <QuestionAnswers question={question} />}
      <div className={styles.words}>
        {workout.ownerId && (
          <Text tone="soft">
            {basedOn ? (
              <>
                Based on <em>{basedOn}</em>
              </>
            ) : (
              'Your workout'
            )}
          </Text>
        )}
        {workout.description && <p className={styles.description}>{workout.description}</p>}
        {fitLines.length > 0 && <FitLines lines={fitLines} />}
        {fit && !picked && dayFitLines(fit).length > 0 && (
          <FitLines
            lines={dayFitLines(fit)}
            action={
              !fit.fit.fits &&
              canVary && <LinkButton onClick={sheet.showSimilar}>Find a shorter version</LinkButton>
            }
          />
        )}
      </div>
      {held && workout.lengths && workout.lengths.length > 1 && (
        <RadioChoice
          look="chips"
          label="Length"
          track="workout-length"
          value={workout.id}
          options={workout.lengths.map(({ id, durationSeconds }) => ({
            value: id,
            label: lengthChipText(durationSeconds),
          }))}
          onChange={shown.pickLength}
        />
      )}
      <WorkoutPicture workout={workout} ramp={ramp} rider={rider} />
      {held && canRide && (
        <Prerequisites
          isTest={workout.test === 'heart'}
          hasStrap={rideStarter.hasStrap}
          maxHeartRateBpm={rider.maxHeartRateBpm}
          asksMaxHeartRate={rideStarter.asksMaxHeartRate}
          startWatts={heartStepTargets(held, rider.ftpWatts).startWatts}
          maxHeartRateRef={rideStarter.maxHeartRateRef}
          onConnectStrap={rideStarter.connectStrap}
          onSaveMaxHeartRate={rideStarter.saveMaxHeartRate}
        />
      )}
    </>
  )
}
