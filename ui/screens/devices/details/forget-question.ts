import { heldRoleNames } from '#core/devices/device-roles.ts'
import type { PairedDevice } from '#core/devices/records.ts'
import { joinWithAnd } from '#core/words/phrases.ts'
import { puckName, puckSide } from '../pucks.ts'

interface ForgetQuestion {
  readonly title: string
  readonly text: string
  readonly forget: string
  readonly keep: string
}

/** What the rider loses with the device, or with the two pucks of a Click. */
export function forgetQuestion(device: PairedDevice, companion: PairedDevice | undefined): ForgetQuestion {
  if (companion) {
    const inUse = [device, companion].some(({ roles }) => roles.length > 0)
    return {
      title: 'Forget both pucks?',
      text: [
        `The pucks are a pair, so the ${puckName(puckSide(companion)).toLowerCase()} goes too.`,
        ...(inUse ? ['The Buttons tile will be empty.'] : []),
        'You will need to pair them again to use them.',
      ].join(' '),
      forget: 'Forget both',
      keep: 'Keep them',
    }
  }
  const jobs = heldRoleNames(device)
  const tiles = jobs.length === 1 ? 'that tile' : 'those tiles'
  const loss = jobs.length === 0 ? '' : `It supplies ${joinWithAnd(jobs)}; ${tiles} will be empty. `
  return {
    title: `Forget ${device.name}?`,
    text: `${loss}You will need to pair it again to use it.`,
    forget: 'Forget device',
    keep: 'Keep it',
  }
}
