/** What small letters make of the Turkish İ. */
const apartCapital = 'İ'.toLowerCase()

/** Finds the text anywhere in a column, in whatever case. Its own wildcards are taken as they are. */
export function containsText(
  column: string,
  text: string,
): { readonly condition: string; readonly pattern: string } {
  // LIKE knows the capitals of English letters alone
  return /[^ -~]/.test(text)
    ? {
        condition: `${column} GLOB ?`,
        pattern: `*${Array.from(text.replaceAll(apartCapital, 'İ'), inAnyCase).join('')}*`,
      }
    : { condition: `${column} LIKE ? ESCAPE '\\'`, pattern: `%${text.replace(/[\\%_]/g, '\\$&')}%` }
}

function inAnyCase(letter: string): string {
  const lower = letter.toLowerCase()
  const upper = letter.toUpperCase()
  // some capitals are two letters
  const isPair = lower !== upper && lower.length === letter.length && upper.length === letter.length
  return isPair ? `[${lower}${upper}]` : letter.replace(/[*?[]/, '[$&]')
}
