/**
 * Turns HTML into plain text. Paragraph ends become empty lines, then the tags go, then entities
 * are decoded and spaces tidied. Decoding comes after the tags, so an escaped less-than sign stays
 * text and cannot start a tag.
 */
const paragraphEnds = /<\/(?:p|div|li|h[1-6]|tr|blockquote|ul|ol)\s*>|<br\s*(?:\/\s*)?>/gi
/**
 * A letter must follow, so "5 < 6" is kept as text.
 */
const tagStart = /<\/?[a-z]/gi
const entity = /&(?:#x([0-9a-f]+)|#(\d+)|([a-z]+\d*));/gi
const highestCodePoint = 1_114_111

const htmlEntityTable: Readonly<Record<string, string>> = {
  amp: '&',
  lt: '<',
  gt: '>',
  quot: '"',
  apos: "'",
  nbsp: ' ',
  ndash: '–',
  mdash: '—',
  hellip: '…',
  lsquo: '‘',
  rsquo: '’',
  ldquo: '“',
  rdquo: '”',
  deg: '°',
  times: '×',
  frac12: '½',
  frac14: '¼',
  frac34: '¾',
  copy: '©',
  reg: '®',
  trade: '™',
}

/** Plain text with one empty line between paragraphs. */
export function htmlToText(html: string): string {
  // No-break spaces are replaced first, because the pattern that shortens runs of spaces does not
  // match them.
  return decodeXmlEntities(withoutTags(html.replace(paragraphEnds, '\n\n')))
    .replaceAll('\u00a0', ' ')
    .split('\n')
    .map((line) => line.replace(/[ \t\r\f]+/g, ' ').trim())
    .join('\n')
    .replace(/\n{3,}/g, '\n\n')
    .trim()
}

// by hand: a pattern up to the next ">" searches to the end once for every "<" of a text without one
function withoutTags(text: string): string {
  let kept = ''
  let from = 0
  tagStart.lastIndex = 0
  for (let tag = tagStart.exec(text); tag !== null; tag = tagStart.exec(text)) {
    const end = text.indexOf('>', tag.index)
    // A tag that never closes is kept as text.
    if (end === -1) break
    kept += text.slice(from, tag.index)
    from = end + 1
    tagStart.lastIndex = from
  }
  return kept + text.slice(from)
}

/** Also those that only HTML has. */
export function decodeXmlEntities(text: string): string {
  // "&#176;" becomes "°"; unknown names and numbers out of range stay as written.
  return text.replace(entity, (written, hex?: string, decimal?: string, name?: string) => {
    if (name !== undefined) {
      const key = name.toLowerCase()
      return Object.hasOwn(htmlEntityTable, key) ? (htmlEntityTable[key] ?? written) : written
    }
    const codePoint = hex === undefined ? Number(decimal) : Number.parseInt(hex, 16)
    return codePoint > 0 && codePoint <= highestCodePoint ? String.fromCodePoint(codePoint) : written
  })
}
