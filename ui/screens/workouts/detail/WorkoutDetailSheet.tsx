import { useState } from 'react'
import { weekdayNames } from '#core/base/day-words.ts'
import type { ScheduledWorkout } from '#core/contract/records/calendar-records.ts'
import { Dialog } from '../../../kit/dialog/Dialog.tsx'
import { DialogFoot } from '../../../kit/dialog/DialogFoot.tsx'
import { useToday } from '../../../kit/hooks/use-clock.tsx'
import { FailedNotice } from '../../../kit/operations/FailedNotice.tsx'
import { AddToCalendarDialog } from '../AddToCalendarDialog.tsx'
import { DevicePairingList } from '../before-riding/DevicePairingList.tsx'
import { HeartTestHowTo } from '../before-riding/HeartTestHowTo.tsx'
import { SimilarRidesPanel } from '../similar/SimilarRidesPanel.tsx'
import { AddedLine } from './AddedLine.tsx'
import { AddingFoot } from './AddingFoot.tsx'
import { DetailBody } from './DetailBody.tsx'
import { DetailFoot } from './DetailFoot.tsx'
import { detailHeading } from './detail-heading.tsx'
import type { WorkoutDetailSheetProps } from './detail-props.ts'
import { ReplaceQuestion } from './ReplaceQuestion.tsx'
import { dialogName, useDetailSheet } from './use-detail-sheet.ts'
import { loadFailure } from './use-shown-workout.ts'
import styles from './WorkoutDetailSheet.module.css'

/** One workout with all that it asks, and all that the rider can do with it. */
export function WorkoutDetailSheet(props: WorkoutDetailSheetProps) {
  const { planned, adding, onClose } = props
  const today = useToday()
  const sheet = useDetailSheet(props)
  const { shown, view, question, replacing, rideStarter, rider } = sheet
  const { workout, loaded } = shown
  const [overlay, setOverlay] = useState<'heartTest' | 'addToCalendar'>()
  const [isRenaming, setRenaming] = useState(false)
  const [added, setAdded] = useState<ScheduledWorkout>()
  const loadError = sheet.operations.errorOf('load')
  const closeOverlay = () => setOverlay(undefined)

  const renaming = {
    open: isRenaming,
    onOpen: () => setRenaming(true),
    onCancel: () => setRenaming(false),
    async onSave(name: string) {
      const renamed = await shown.rename(name)
      setRenaming(false)
      props.onRenamed?.(renamed)
      // it may be planned, there or on another day
      props.onCalendarChanged?.()
    },
  }
  const heading = detailHeading(sheet, props, {
    today,
    renaming,
    onExplainTest: () => setOverlay('heartTest'),
  })

  return (
    <Dialog
      {...heading}
      headingRef={sheet.headingRef}
      size="detail"
      trackAs={dialogName}
      trackData={{ workoutId: workout.id }}
      onClose={view === 'similar' ? sheet.leaveSimilar : onClose}
    >
      {view === 'similar' ? (
        <SimilarRidesPanel
          reference={workout}
          {...similarStart(props, sheet.picked)}
          onPick={sheet.pickSimilar}
          onCancel={sheet.leaveSimilar}
        />
      ) : (
        <div className={styles.body}>
          <DetailBody sheet={sheet} props={props} />
          <DialogFoot className={styles.foot}>
            <FailedNotice failure={loadFailure} error={loadError} onRetry={shown.retry} />
            {added && (
              <AddedLine
                key={added.id}
                added={added}
                onSeeWeek={props.onSeeWeek}
                onUndone={() => {
                  setAdded(undefined)
                  props.onCalendarChanged?.()
                }}
              />
            )}
            {adding ? (
              <AddingFoot adding={adding} loaded={loaded} onClose={onClose} />
            ) : (
              !question && (
                <DetailFoot sheet={sheet} props={props} onAdd={() => setOverlay('addToCalendar')} />
              )
            )}
          </DialogFoot>
        </div>
      )}
      {planned && loaded && replacing !== 'no' && (
        <ReplaceQuestion
          planned={planned}
          name={sheet.firstName}
          workout={loaded}
          ridesNext={replacing === 'toRide'}
          onCancel={() => sheet.askToReplace('no')}
          onReplaced={() => {
            if (replacing === 'toRide') props.onRide?.(loaded)
            else (props.onReplaced ?? onClose)()
          }}
        />
      )}
      {rideStarter.isPairing && <DevicePairingList onClose={rideStarter.pairingEnded} />}
      {overlay === 'heartTest' && (
        <HeartTestHowTo maxHeartRateBpm={rider.maxHeartRateBpm} onClose={closeOverlay} />
      )}
      {overlay === 'addToCalendar' && (
        <AddToCalendarDialog
          workout={workout}
          onClose={closeOverlay}
          onAdded={(row) => {
            closeOverlay()
            setAdded(row)
            props.onCalendarChanged?.()
          }}
        />
      )}
    </Dialog>
  )
}

/** Where the search for similar rides begins: shorter ones for a ride that its day has no room for. */
function similarStart({ planned }: WorkoutDetailSheetProps, picked: boolean) {
  const { fit } = planned ?? {}
  if (fit?.slotMinutes === undefined) return {}
  return {
    initialLength: fit.fit.fits || picked ? 'same' : 'shorter',
    slot: { seconds: fit.slotMinutes * 60, dayName: weekdayNames[fit.weekday]! },
  } as const
}
