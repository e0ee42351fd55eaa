import type { AdapterState, LiveFrame, PairedDevice, TrainerState } from '#core/devices/records.ts'
import { joinWithAnd } from '#core/words/phrases.ts'

const bluetoothStateWords: Readonly<Partial<Record<AdapterState, string>>> = {
  poweredOff: 'Bluetooth off',
  unauthorized: 'Bluetooth blocked',
  unavailable: 'Bluetooth unavailable',
}

export const stallEaseWords: Readonly<Record<NonNullable<TrainerState['stallEase']>, string>> = {
  released: 'The trainer has gone light so your legs can turn. Pedal faster and your target comes back.',
  rampingBack: 'Your target is coming back over a few seconds.',
}

export const stallQuestionWords = {
  keep: { title: 'Keep letting the trainer go light like that?', no: 'No' },
  start: { title: 'Let the trainer go light when you slow right down?', no: 'Not now' },
} as const satisfies Readonly<Record<NonNullable<TrainerState['stallQuestion']>, unknown>>

export function joinNames(devices: readonly Pick<PairedDevice, 'name'>[]): string {
  return joinWithAnd(devices.map(({ name }) => name))
}

/** Those whose silence the rider notices. A controller sleeps until a button is pressed, which is no fault. */
function readDevices(paired: readonly PairedDevice[]): readonly PairedDevice[] {
  return paired.filter(({ roles }) => roles.some((role) => role !== 'controller'))
}

/** Without it the ride has no load, or no power: another device may stand in for a power meter. */
export function isPowerMissing({ connection, roles }: PairedDevice, frame: LiveFrame | undefined): boolean {
  if (connection === 'connected') return false
  return (
    roles.includes('trainerControl') || (roles.includes('powerSource') && frame?.powerWatts === undefined)
  )
}

/** Those that nothing tries to bring back. Without Bluetooth none is: they come back with it. */
export function givenUpDevices(
  adapter: AdapterState,
  paired: readonly PairedDevice[],
): readonly PairedDevice[] {
  if (adapter !== 'poweredOn') return []
  return readDevices(paired).filter(({ connection }) => connection === 'disconnected')
}

/** What the rider has to know about the devices, in a few words; nothing while all is well. */
export function deviceLine(adapter: AdapterState, paired: readonly PairedDevice[]): string | undefined {
  const bluetooth = bluetoothStateWords[adapter]
  if (bluetooth) return bluetooth
  const inUse = readDevices(paired)
  const refused = inUse.find(({ refusal }) => refusal)
  if (refused) return refused.refusal
  const lost = inUse.filter(({ connection }) => connection === 'disconnected')
  if (lost.length > 0) return `${joinNames(lost)} lost`
  const returning = inUse.filter(({ connection }) => connection === 'reconnecting')
  return returning.length > 0 ? `${joinNames(returning)} reconnecting` : undefined
}

/** What the trainer was last sent while it rides in a gear. */
export function sentGearWords(trainer: TrainerState): string | undefined {
  if (trainer.mode !== 'resistance') return undefined
  if (trainer.emulatedTargetWatts !== undefined) return `${trainer.emulatedTargetWatts} W`
  return trainer.resistanceLevel === undefined
    ? undefined
    : String(Number(trainer.resistanceLevel.toFixed(1)))
}
