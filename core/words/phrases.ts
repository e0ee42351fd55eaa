/** `a, b and c` */
export function joinWithAnd(words: readonly string[]): string {
  return joinWithLast(words, 'and')
}

export function joinWithLast(words: readonly string[], last: 'and' | 'or'): string {
  if (words.length <= 1) return words[0] ?? ''
  return `${words.slice(0, -1).join(', ')} ${last} ${words.at(-1)}`
}

/** `48 min · Load 52`, without the facts that are missing. */
export function joinFacts(...facts: readonly (string | false | undefined)[]): string {
  return facts.filter(Boolean).join(' · ')
}

export function capitalize(text: string): string {
  return text.charAt(0).toUpperCase() + text.slice(1)
}

/** For use inside a sentence: `Endurance` reads `endurance`, `VO2 max` stays. */
export function lowerFirst(text: string): string {
  return text.replace(/^\p{Lu}(?=\p{Ll})/u, (letter) => letter.toLowerCase())
}
