import type { FirstFeelProposal } from '#core/training/ftp/first-feel-ftp.ts'

/** What the rider has answered since the ride. */
export type AfterRideAnswer =
  | 'none'
  /** The lower FTP was taken. */
  | 'yes'
  | 'no'
  /** The next ride is easier, once. */
  | 'easier'
  | 'calibrationDeclined'
  | 'calibrated'
  /** The offer to calibrate was answered. */
  | 'offerDone'

/** What is asked or told after the first ride. */
export type AfterRideCard =
  | { readonly kind: 'none' }
  /** Calibrate now, while the trainer is warm. */
  | { readonly kind: 'offer' }
  /** Calibrate before anything is said about the FTP. */
  | { readonly kind: 'checkFirst' }
  | { readonly kind: 'proposal'; readonly from: number; readonly to: number; readonly calibrated: boolean }
  | { readonly kind: 'changed'; readonly from: number; readonly to: number }
  /** The lower FTP waits for a calibration. */
  | { readonly kind: 'waiting'; readonly day?: string | undefined }
  | { readonly kind: 'easierOnce'; readonly day: string; readonly watts?: number | undefined }

export interface AfterRideFacts {
  /** From 1 to 5, once the rider has said it. */
  readonly feel: number | undefined
  readonly proposal: Pick<FirstFeelProposal, 'to'> | undefined
  /** Whether the trainer is to be calibrated first. */
  readonly check: 'ask' | 'passed'
  readonly answered: AfterRideAnswer
  readonly setFrom: number
  readonly change: { readonly from: number; readonly to: number } | undefined
  /** The weekday of the next ride. */
  readonly nextDay: string | undefined
  readonly easier: { readonly day: string; readonly watts?: number | undefined } | undefined
}

export function afterRideState(facts: AfterRideFacts): AfterRideCard {
  const { feel, proposal, check, answered, setFrom, change, nextDay, easier } = facts
  if (answered === 'yes' && change) return { kind: 'changed', ...change }
  if (answered === 'easier' && easier) return { kind: 'easierOnce', ...easier }
  if (feel === undefined) return { kind: 'none' }
  if (!proposal) return { kind: check === 'ask' && answered === 'none' ? 'offer' : 'none' }
  if (answered === 'no') return { kind: 'none' }
  if (answered === 'calibrationDeclined') return { kind: 'waiting', day: nextDay }
  const calibrated = answered === 'calibrated'
  return check === 'passed' || calibrated
    ? { kind: 'proposal', from: setFrom, to: proposal.to, calibrated }
    : { kind: 'checkFirst' }
}
