import { observable, type ReadableValue } from '#core/base/observable-value.ts'
import { present } from '#core/base/present.ts'
import { isSameData, setChanged } from '#core/base/same-data.ts'
import { serialQueue } from '#core/base/serial-queue.ts'
import { recordOf } from '#core/base/unknown-values.ts'
import { type ControllerButton, controllerButtons } from '#core/devices/records.ts'
import {
  type GearingMode,
  type GearPresetId,
  gearingModes,
  isGearPresetId,
  type ShiftStyle,
  shiftStyles,
} from '#core/training/gears.ts'
import type { ButtonAction, ButtonMap } from '../ride/controller-buttons.ts'
import type { SettingsAccess } from '../services-record.ts'

/** What the handlebar controller's buttons do, and how virtual gears shift. */
export interface ControllerSettings {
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

export const controlSettingKeys = {
  buttonMap: 'controller.buttonMap',
  gearPreset: 'gearing.preset',
  shiftStyle: 'gearing.style',
  gearingMode: 'gearing.mode',
  baseLevel: 'gearing.baseLevel',
} as const satisfies Readonly<Record<keyof ControllerSettings, string>>

const buttonActions: readonly ButtonAction[] = ['shiftUp', 'shiftDown', 'pauseResume', 'skipStep', 'none']

const defaults: ControllerSettings = {
  buttonMap: {
    left: 'none',
    up: 'shiftUp',
    right: 'skipStep',
    down: 'shiftDown',
    a: 'skipStep',
    b: 'shiftDown',
    y: 'pauseResume',
    z: 'none',
    minus: 'shiftDown',
    plus: 'shiftUp',
  },
  gearPreset: 'mixedTerrain',
  shiftStyle: 'sequential',
  gearingMode: 'resistance',
}
const highestBaseLevel = 25.5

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
    const before = settings.get()
    const next = { ...before, ...change, buttonMap: { ...before.buttonMap, ...change.buttonMap } }
    const changed = gearingFields.filter((field) => next[field] !== before[field])
    await Promise.all([
      change.buttonMap && storage.setSetting(controlSettingKeys.buttonMap, next.buttonMap),
      ...changed.map((field) => storage.setSetting(controlSettingKeys[field], next[field])),
    ])
    if (!isSameData(before, next)) settings.set(next)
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

const gearingFields = ['gearPreset', 'shiftStyle', 'gearingMode', 'baseLevel'] as const

/** Anything unreadable counts as not set. */
export async function readControllerSettings(storage: SettingsAccess): Promise<ControllerSettings> {
  const read = (name: keyof ControllerSettings) => storage.getSetting(controlSettingKeys[name])
  const [buttonMap, gearPreset, shiftStyle, gearingMode, baseLevel] = await Promise.all([
    read('buttonMap'),
    read('gearPreset'),
    read('shiftStyle'),
    read('gearingMode'),
    read('baseLevel'),
  ])
  const known = Object.entries(recordOf(buttonMap) ?? {}).filter(isButtonEntry)
  return {
    buttonMap: { ...defaults.buttonMap, ...Object.fromEntries(known) },
    gearPreset: isGearPresetId(gearPreset) ? gearPreset : defaults.gearPreset,
    shiftStyle: shiftStyles.find((style) => style === shiftStyle) ?? defaults.shiftStyle,
    gearingMode: gearingModes.find((mode) => mode === gearingMode) ?? defaults.gearingMode,
    ...(isBaseLevel(baseLevel) ? { baseLevel } : {}),
  }
}

/** What is wrong with a change, in words for the rider. */
export function controllerSettingsProblem(change: ControllerChange): string | undefined {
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

function isButtonEntry(entry: [string, unknown]): entry is [ControllerButton, ButtonAction] {
  const [button, action] = entry
  return (
    controllerButtons.some((known) => known === button) && buttonActions.some((known) => known === action)
  )
}

function isBaseLevel(value: unknown): value is number {
  return typeof value === 'number' && value >= 0 && value <= highestBaseLevel
}
