import { tokenizeWorkoutSearch } from '#core/workouts/workout-search.ts'

interface TextPart {
  readonly text: string
  readonly found: boolean
}

/** The text in parts, those apart that a search found. */
export function highlightSearchWords(text: string, search: string): readonly TextPart[] {
  const words = tokenizeWorkoutSearch(search)
    .map((token) => token.text)
    // where two begin together, the longer one is marked
    .sort((a, b) => b.length - a.length)
    .map((word) => word.replace(/[\\^$.*+?()[\]{}|]/g, '\\$&'))
  if (words.length === 0) return [{ text, found: false }]
  // split keeps what the group caught: every second part
  return text
    .split(new RegExp(`(${words.join('|')})`, 'gi'))
    .map((part, index) => ({ text: part, found: index % 2 === 1 }))
    .filter((part) => part.text !== '')
}
