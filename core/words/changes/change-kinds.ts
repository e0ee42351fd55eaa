import type { ChangeKind, PlanChange } from '../../contract/records/goal-records.ts'

/** The kinds of change that have words of their own. */
export type ShownKind = ChangeKind | 'other'

interface KindWords {
  readonly tag: string
  /** After "Ormelo will" and "from now on Ormelo", for a rider who need not be asked. */
  readonly always: string
  readonly does: string
  /** After "Ormelo will ask before". */
  readonly askBefore: string
}

export const changeKindWords: Readonly<Record<ShownKind, KindWords>> = {
  moved: {
    tag: 'Moved here',
    always: 'move rides like this',
    does: 'moves a missed ride to another of your days that week',
    askBefore: 'moving a ride',
  },
  shorter: {
    tag: 'Shortened',
    always: 'shorten rides like this',
    does: 'shortens a ride that’s longer than the time you have that day',
    askBefore: 'shortening a ride',
  },
  swapped: {
    tag: 'Swapped',
    always: 'swap rides like this',
    does: 'swaps a ride for a similar one',
    askBefore: 'swapping a ride',
  },
  easier: {
    tag: 'Easier',
    always: 'make rides easier like this',
    does: 'makes a ride easier when your rides feel hard',
    askBefore: 'making a ride easier',
  },
  harder: {
    tag: 'Harder',
    always: 'make rides harder like this',
    does: 'makes a ride harder when your rides feel easy',
    askBefore: 'making a ride harder',
  },
  range: {
    tag: 'New FTP',
    always: 'change your FTP like this',
    does: 'changes your FTP',
    askBefore: 'changing your FTP',
  },
  other: {
    tag: 'Changed',
    always: 'make changes like this',
    does: 'makes this change',
    askBefore: 'changing a ride',
  },
}

/** Easy rides for an injured rider are no kind that is asked about, but easier all the same. */
export function shownKind({ kind, rule }: Pick<PlanChange, 'kind' | 'rule'>): ShownKind {
  if (kind === 'other' && rule === 'J2') return 'easier'
  return kind === 'rider' ? 'other' : kind
}
