import type { InjuryLevel } from '../schedule/missed/missed-proposal.ts'

/** What an injured rider can ride, as they say it. */
export const injuryLevels: readonly { readonly level: InjuryLevel; readonly name: string }[] = [
  { level: 'not_riding', name: 'Nothing yet' },
  { level: 'easy_only', name: 'Easy rides only' },
  { level: 'anything', name: 'Anything, I’m cleared' },
]
