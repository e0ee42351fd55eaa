import { decodeXmlEntities } from '../html-to-text.ts'

// Track files are read by forward search: each character is looked at a fixed number of times, however the text is
// broken, and nothing but the points found is kept.

const prefix = String.raw`(?:[\w.-]+:)?`

type ScannedElement = { readonly attributes: string; readonly content: string }

/** The elements of a name, whatever their prefix; a content ends at the first closing tag of the name. */
export function* scanElements(text: string, name: string): Generator<ScannedElement> {
  const opening = new RegExp(String.raw`<${prefix}${name}(?=[\s/>])`, 'g')
  const closing = new RegExp(String.raw`</${prefix}${name}\s*>`, 'g')
  let mayClose = true
  for (let tag = opening.exec(text); tag; tag = opening.exec(text)) {
    const end = text.indexOf('>', opening.lastIndex)
    if (end === -1) return
    const attributes = text.slice(opening.lastIndex, end)
    opening.lastIndex = end + 1
    if (attributes.endsWith('/')) {
      yield { attributes: attributes.slice(0, -1), content: '' }
      continue
    }
    // without a closing tag after this one there is none after the next either
    if (!mayClose) continue
    closing.lastIndex = end + 1
    const close = closing.exec(text)
    mayClose = close !== null
    if (!close) continue
    yield { attributes, content: text.slice(end + 1, close.index) }
    opening.lastIndex = closing.lastIndex
  }
}

const leaf = new RegExp(String.raw`<${prefix}([\w.-]+)(?:\s[^<>]*)?>([^<]*)</${prefix}\1\s*>`, 'g')

/** The first plain text under each element name. */
export function scanTexts(text: string): ReadonlyMap<string, string> {
  const texts = new Map<string, string>()
  for (const [, name, content] of text.matchAll(leaf)) {
    if (name !== undefined && content !== undefined && !texts.has(name)) {
      texts.set(name, decodeXmlEntities(content.trim()))
    }
  }
  return texts
}

export function scanChildText(text: string, name: string): string | undefined {
  const child = new RegExp(String.raw`<${prefix}${name}(?:\s[^<>]*)?>([^<]*)</${prefix}${name}\s*>`)
  const content = child.exec(text)?.[1]
  return content === undefined ? undefined : decodeXmlEntities(content.trim())
}

export function scanAttribute(attributes: string, name: string): string | undefined {
  const valueIn = (quote: string) =>
    new RegExp(String.raw`\b${name}\s*=\s*${quote}([^${quote}]*)${quote}`).exec(attributes)?.[1]
  return valueIn('"') ?? valueIn("'")
}
