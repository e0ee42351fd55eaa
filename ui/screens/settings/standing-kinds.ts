import type { ChangeKind } from '#core/contract/records/goal-records.ts'

interface StandingKind {
  readonly kind: ChangeKind
  readonly label: string
  readonly example: string
  /** After "Ormelo last". */
  readonly done: string
}

export const standingKinds: readonly StandingKind[] = [
  {
    kind: 'moved',
    label: 'Put a ride on another of your days that week',
    example: 'e.g. If you miss Friday’s hard ride, it moves to Sunday, and Sunday’s easy ride is dropped.',
    done: 'moved a ride',
  },
  {
    kind: 'shorter',
    label: 'Shorten a ride to fit your time',
    example: 'e.g. You have 45 minutes on Thursday, not an hour, so the ride is cut to fit.',
    done: 'shortened a ride',
  },
  {
    kind: 'swapped',
    label: 'Swap a ride for a similar one',
    example: 'e.g. You haven’t worn a heart-rate strap lately, so Sunday’s ride uses power targets instead.',
    done: 'swapped a ride',
  },
  {
    kind: 'easier',
    label: 'Make a ride easier',
    example: 'e.g. Your rides feel hard, so Friday’s hard ride becomes a steadier one, the same length.',
    done: 'made a ride easier',
  },
  {
    kind: 'harder',
    label: 'Make a ride harder',
    example:
      'e.g. Your rides feel easy, so Tuesday’s hour gets longer efforts at the same power, and it’s still an hour.',
    done: 'made a ride harder',
  },
  {
    kind: 'range',
    label: 'Change your FTP',
    example: 'e.g. Your last rides mostly felt easy, so the power for every ride goes up a little.',
    done: 'changed your FTP',
  },
]
