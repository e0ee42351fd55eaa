/** Far more than any list has: a made-up one could fill the memory with empty cells. */
const mostCells = 10_000

/**
 * The rows of a comma-separated text, one by one and without blank ones. A quoted field may hold separators, quotes and
 * line breaks. Spreadsheets of many countries write semicolons or tabs in place of the commas.
 */
export function* readCsv(text: string): Generator<readonly string[]> {
  const separator = separatorOf(text)
  const special = new RegExp(`["\r\n${separator}]`, 'g')
  let row: string[] = []
  let field = ''
  for (let at = 0; at <= text.length; ) {
    special.lastIndex = at
    const end = special.exec(text)?.index ?? text.length
    const character = text[end]
    field += text.slice(at, end)
    at = end + 1
    if (character === '"') {
      const quoted = readQuoted(text, at)
      field += quoted.content
      at = quoted.end
      continue
    }
    row.push(field)
    field = ''
    if (row.length > mostCells) throw new Error('A row of the list is too long.')
    if (character === separator) continue
    if (row.some((cell) => cell.trim() !== '')) yield row
    row = []
  }
}

/** From behind the opening quote to behind the closing one; a doubled quote stands for one. */
function readQuoted(text: string, start: number): { readonly content: string; readonly end: number } {
  let end = text.indexOf('"', start)
  while (end >= 0 && text[end + 1] === '"') end = text.indexOf('"', end + 2)
  if (end < 0) end = text.length
  return { content: text.slice(start, end).replaceAll('""', '"'), end: Math.min(end + 1, text.length) }
}

/** The header tells: its names hold none of them. */
function separatorOf(text: string): string {
  const header = text.slice(0, text.search(/[\r\n]|$/))
  const countOf = (separator: string) => header.split(separator).length
  return [',', ';', '\t'].reduce((best, next) => (countOf(next) > countOf(best) ? next : best))
}
