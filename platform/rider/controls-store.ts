import { observable, type ReadableValue } from '#core/base/observable-value.ts'
import { present } from '#core/base/present.ts'
import { setChanged } from '#core/base/same-data.ts'
import { serialQueue } from '#core/base/serial-queue.ts'
import {
  appSettings,
  ButtonAction,
  type ButtonMap,
  highestBaseLevel,
} from '#core/contract/settings/app-settings.ts'
import type { Setting, SettingsAccess } from '#core/contract/settings/setting.ts'
import { controllerButtons } from '#core/devices/records.ts'
import {
  type GearingMode,
  type GearPresetId,
  gearingModes,
  isGearPresetId,
  type ShiftStyle,
  shiftStyles,
} from '#core/training/gears.ts'

/** What the handlebar controller's buttons do, and how virtual gears shift. */
interface ControllerSettings {
  readonly buttonMap: ButtonMap
  readonly gearPreset: GearPresetId
  readonly shiftStyle: ShiftStyle
  readonly gearingMode: GearingMode
  /** The trainer's resistance in the gear of ratio 1; its middle level unless given. */
  readonly baseLevel?: number
}

export type ControllerChange = Partial<Omit<ControllerSettings, 'buttonMap'>> & {
  /** The other buttons keep their actions. */
  readonly buttonMap?: Partial<ButtonMap>
}

export interface ControlsStore {
  readonly settings: ReadableValue<ControllerSettings>
  readonly loaded: ReadableValue<boolean>
  update(change: ControllerChange): Promise<void>
}

const defaults: ControllerSettings = {
  buttonMap: appSettings.buttonMap.initial,
  gearPreset: appSettings.gearPreset.initial,
  shiftStyle: appSettings.shiftStyle.initial,
  gearingMode: appSettings.gearingMode.initial,
}

export function createControlsStore(
  storage: SettingsAccess,
  onReadError = (error: unknown) => console.error('[controls] could not read the controller settings', error),
): ControlsStore {
  const settings = observable(defaults)
  const loaded = observable(false)
  const inTurn = serialQueue()

  void inTurn(async () => setChanged(settings, await readControllerSettings(storage)))
    .catch(onReadError)
    .then(() => loaded.set(true))

  async function write(change: ControllerChange): Promise<void> {
    // not what is shown: that is the default where the first reading failed
    const before = await readControllerSettings(storage)
    const next = { ...before, ...change, buttonMap: { ...before.buttonMap, ...change.buttonMap } }
    const keepChange = <T>(setting: Setting<T>, value: T, old: T) =>
      value !== old && storage.setSetting(setting, value)
    await Promise.all([
      change.buttonMap && storage.setSetting(appSettings.buttonMap, next.buttonMap),
      keepChange(appSettings.gearPreset, next.gearPreset, before.gearPreset),
      keepChange(appSettings.shiftStyle, next.shiftStyle, before.shiftStyle),
      keepChange(appSettings.gearingMode, next.gearingMode, before.gearingMode),
      keepChange(appSettings.baseLevel, next.baseLevel, before.baseLevel),
    ])
    setChanged(settings, next)
  }

  return {
    settings,
    loaded,
    async update(change) {
      const given = present(change)
      const problem = controllerSettingsProblem(given)
      if (problem) throw new Error(problem)
      await inTurn(() => write(given))
    },
  }
}

async function readControllerSettings({ getSetting }: SettingsAccess): Promise<ControllerSettings> {
  const [buttonMap, gearPreset, shiftStyle, gearingMode, baseLevel] = await Promise.all([
    getSetting(appSettings.buttonMap),
    getSetting(appSettings.gearPreset),
    getSetting(appSettings.shiftStyle),
    getSetting(appSettings.gearingMode),
    getSetting(appSettings.baseLevel),
  ])
  return present({ buttonMap, gearPreset, shiftStyle, gearingMode, baseLevel })
}

/** What is wrong with a change, in words for the rider. */
function controllerSettingsProblem(change: ControllerChange): string | undefined {
  const { gearPreset, shiftStyle, gearingMode, baseLevel, buttonMap } = change
  if (gearPreset !== undefined && !isGearPresetId(gearPreset)) return 'That gear preset does not exist.'
  if (shiftStyle !== undefined && !shiftStyles.includes(shiftStyle)) return 'That shift style does not exist.'
  if (gearingMode !== undefined && !gearingModes.includes(gearingMode)) {
    return 'That gearing mode does not exist.'
  }
  if (baseLevel !== undefined && !isBaseLevel(baseLevel)) {
    return `The base resistance must be between 0 and ${highestBaseLevel}.`
  }
  if (buttonMap && !Object.entries(buttonMap).every(isButtonEntry)) {
    return 'That button map has a button or an action Ormelo does not know.'
  }
  return undefined
}

function isButtonEntry([button, action]: [string, unknown]): boolean {
  return controllerButtons.some((known) => known === button) && ButtonAction.safeParse(action).success
}

function isBaseLevel(value: number): boolean {
  return value >= 0 && value <= highestBaseLevel
}
