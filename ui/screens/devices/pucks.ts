import type { ControllerSide, PairedDevice } from '#core/devices/records.ts'
import { connectionWords } from './device-words.ts'

/** A Zwift Click is two pucks, each a device of its own: the right one has the buttons, the left one the arrows. */
type PuckSide = ControllerSide | 'unknown'

const names: Readonly<Record<PuckSide, string>> = {
  right: 'Button puck',
  left: 'Arrow puck',
  unknown: 'Puck',
}
const otherWords: Readonly<Record<PuckSide, string>> = {
  right: 'arrow puck',
  left: 'button puck',
  unknown: 'other puck',
}

export function puckSide({ capabilities }: PairedDevice): PuckSide {
  return capabilities.controller?.side ?? 'unknown'
}

export const puckName = (side: PuckSide = 'unknown'): string => names[side]
export const otherPuckWord = (side: PuckSide = 'unknown'): string => otherWords[side]

export function sortPucks(pucks: readonly PairedDevice[]): readonly PairedDevice[] {
  return pucks.toSorted(
    (one, other) => Number(puckSide(other) === 'right') - Number(puckSide(one) === 'right'),
  )
}

/** The side of the puck that is still missing, when exactly one is there and says which it is. */
function otherPuckSide(pucks: readonly PairedDevice[]): ControllerSide | undefined {
  const [only, ...others] = pucks
  if (!only || others.length > 0) return undefined
  const side = puckSide(only)
  if (side === 'unknown') return undefined
  return side === 'right' ? 'left' : 'right'
}

/** Which pucks to press, so that they wake up; nothing while all are connected. */
export function puckHint(pucks: readonly PairedDevice[]): string | undefined {
  const [away, ...others] = pucks.filter(({ connection }) => connection !== 'connected')
  if (!away) return undefined
  if (others.length > 0) return 'Click both pucks'
  const side = puckSide(away)
  const hint = `Click the ${puckName(side).toLowerCase()}`
  if (pucks.length > 1) return hint
  return `${hint}. Add the ${otherPuckWord(side)} too so the Click stays connected.`
}

/** `Button puck connected · Arrow puck not added yet` */
export function pucksSummary(pucks: readonly PairedDevice[]): string {
  const present = sortPucks(pucks).map(
    (puck) => `${puckName(puckSide(puck))} ${connectionWords[puck.connection].toLowerCase()}`,
  )
  return withMissingPuck(pucks, present, (name) => `${name} not added yet`).join(' · ')
}

/** The rows of the pucks with one for the missing puck in its place: the button puck stands first. */
export function withMissingPuck<Row>(
  pucks: readonly PairedDevice[],
  rows: readonly Row[],
  missingRow: (name: string) => Row,
): readonly Row[] {
  const side = otherPuckSide(pucks)
  if (!side) return rows
  const row = missingRow(puckName(side))
  return side === 'right' ? [row, ...rows] : [...rows, row]
}
