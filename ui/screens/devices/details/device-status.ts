import type { PairedDevice } from '#core/devices/records.ts'
import { isPuck } from '#core/devices/roles.ts'
import type { StatusTone } from '../../../kit/StatusChip.tsx'
import { connectionTones, connectionWords } from '../device-words.ts'
import { puckHint, puckName, puckSide } from '../pucks.ts'

interface DeviceStatus {
  readonly tone: StatusTone
  readonly words: string
  readonly hint?: string | undefined
}

const pressPuck = 'Press a button on the puck to check it is heard.'
const pressEitherPuck = 'Press a button on either puck to check the Click is heard.'
const nothingYet = 'Nothing has arrived yet. Spin the pedals, or check that a strap is wet and snug.'
const lostSignal = 'Lost the signal. Trying again.'

export function deviceStatus(device: PairedDevice, hasReadings: boolean): DeviceStatus {
  const { connection, connectionNote: note } = device
  const tone = connectionTones[connection]
  const words = connectionWords[connection]
  if (connection === 'idle') return { tone, words }
  if (connection === 'reconnecting') {
    // a puck that nobody pressed for a while has not lost its signal: it sleeps
    return { tone, words, hint: isPuck(device) ? puckHint([device]) : (note ?? lostSignal) }
  }
  if (connection !== 'connected' || device.roles.length === 0) return { tone, words, hint: note }
  if (isPuck(device)) {
    return { tone, words: 'Connected and ready', hint: note ?? pressPuck }
  }
  return hasReadings
    ? { tone, words: 'Connected and reading', hint: note }
    : { tone, words: 'Connected, waiting for data', hint: note ?? nothingYet }
}

/** Both pucks of a Click as one. */
export function puckPairStatus(pucks: readonly PairedDevice[]): DeviceStatus {
  const away = pucks.filter(({ connection }) => connection !== 'connected')
  const [first] = away
  if (!first) {
    const note = pucks.find(({ connectionNote }) => connectionNote)?.connectionNote
    return { tone: 'settled', words: 'Both pucks connected', hint: note ?? pressEitherPuck }
  }
  if (away.every(({ connection }) => connection === 'idle')) {
    return { tone: connectionTones.idle, words: connectionWords.idle }
  }
  return {
    tone: away.every(({ connection }) => connection === 'disconnected') ? 'problem' : 'working',
    words:
      away.length === pucks.length
        ? 'Both pucks away'
        : `${puckName(puckSide(first))} ${connectionWords[first.connection].toLowerCase()}`,
    hint: puckHint(pucks),
  }
}
