import type { RideCourse } from '../course/ride-course.ts'
import type { RideServices } from '../ride-services.ts'
import type { CadenceAlertSetting, RideSettings, StepTonesSetting } from '../ride-settings.ts'
import { cadenceWatchStart, watchCadence } from './cadence-watch.ts'
import { changeAhead } from './ride-cues.ts'

/** What a rider is told by sound: a change of power that is near, and a cadence that is too low. */
export interface RideAlerts {
  /** To be told after every second, with the cadence it was ridden at. */
  second(course: RideCourse, cadenceRpm: number | undefined): void
  isCadenceLow(): boolean
  setCadenceAlert(setting: CadenceAlertSetting): void
  setStepTones(setting: StepTonesSetting): void
  rest(): void
}

export function createRideAlerts(
  { sounds }: Pick<RideServices, 'sounds'>,
  settings: Pick<RideSettings, 'cadenceAlert' | 'stepTones'>,
  ftpWatts: number,
): RideAlerts {
  let { cadenceAlert, stepTones } = settings
  let cadence = cadenceWatchStart

  function soundChange({ timeline, elapsed, position }: RideCourse): void {
    if (!position || !stepTones.enabled) return
    const direction = changeAhead(timeline, { from: elapsed, at: elapsed + position.secondsLeft }, ftpWatts)
    if (direction) sounds.stepTone(position.secondsLeft, direction, stepTones.volumePercent / 100)
  }

  return {
    second(course, cadenceRpm) {
      const step = course.position?.step
      const wantedRpm = step && 'cadenceRpm' in step ? step.cadenceRpm : undefined
      const floorRpm = Math.min(cadenceAlert.floorRpm, wantedRpm ?? cadenceAlert.floorRpm)
      cadence = cadenceAlert.enabled ? watchCadence(cadence, cadenceRpm, floorRpm) : cadenceWatchStart
      if (cadence.sounds && cadenceAlert.audio) sounds.cadenceAlert(cadenceAlert.volumePercent / 100)
      soundChange(course)
    },
    isCadenceLow: () => cadence.isLow,
    setCadenceAlert(setting) {
      cadenceAlert = setting
    },
    setStepTones(setting) {
      stepTones = setting
    },
    rest() {
      cadence = cadenceWatchStart
    },
  }
}
