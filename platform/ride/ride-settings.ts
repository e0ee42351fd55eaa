import { appSettings } from '#core/contract/settings/app-settings.ts'
import type { PageSettings } from '../setting-cells.ts'

export type RideSettings = ReturnType<typeof rideSettings>

/** What the rider chose about riding. The ride follows these cells: a choice made while riding holds at once. */
export function rideSettings({ cell }: Pick<PageSettings, 'cell'>) {
  return {
    autoPause: cell(appSettings.autoPause),
    ergMinutes: cell(appSettings.ergMinutes),
    ergLead: cell(appSettings.ergLead),
    ergLags: cell(appSettings.ergLags),
    heldTarget: cell(appSettings.heldTarget),
    cadenceAlert: cell(appSettings.cadenceAlert),
    cadenceFloor: cell(appSettings.cadenceFloor),
    cadenceAudio: cell(appSettings.cadenceAudio),
    cadenceAudioVolume: cell(appSettings.cadenceAudioVolume),
    stepTones: cell(appSettings.stepTones),
    stepTonesVolume: cell(appSettings.stepTonesVolume),
    experiencedRider: cell(appSettings.experiencedRider),
  }
}
