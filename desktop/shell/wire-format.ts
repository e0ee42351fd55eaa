import { base64ToBytes, bytesToBase64 } from '#core/base/base64.ts'

const marker = '\u0000'

/**
 * JSON that also carries bytes, "nothing" in a list and numbers that JSON has no word for: each travels as
 * a text behind a zero character. A text that itself begins with one gets a second.
 */
export function toWire(message: Readonly<Record<string, unknown>>): string {
  // as nearly all messages are, and much faster without a word to each part
  if (isPlainJson(message)) return JSON.stringify(message)
  return JSON.stringify(message, function (this: Readonly<Record<string, unknown>>, key) {
    // read from its holder: JSON has already called the value's own toJSON, which spoils a Buffer
    const part = this[key]
    return part === undefined && !Array.isArray(this) ? undefined : encodePart(part)
  })
}

export function fromWire(text: string): unknown {
  // JSON writes a zero character only in this form, so most messages need no second walk
  return text.includes('\\u0000')
    ? JSON.parse(text, (_key, part: unknown) => decodePart(part))
    : JSON.parse(text)
}

function isPlainJson(part: unknown): boolean {
  switch (typeof part) {
    case 'string':
      return !part.startsWith(marker)
    case 'boolean':
      return true
    case 'number':
      return Number.isFinite(part)
    case 'object':
      if (part === null) return true
      if (Array.isArray(part)) return isPlainList(part)
      return isPlainObject(part) && hasPlainFields(part as Readonly<Record<string, unknown>>)
    default:
      return false
  }
}

function isPlainList(parts: readonly unknown[]): boolean {
  // not `every`, which passes over what a list has no entry for
  for (const part of parts) if (!isPlainJson(part)) return false
  return true
}

function hasPlainFields(record: Readonly<Record<string, unknown>>): boolean {
  for (const key in record) {
    const part = record[key]
    if (part !== undefined && !isPlainJson(part)) return false
  }
  return true
}

function encodePart(part: unknown): unknown {
  switch (typeof part) {
    case 'string':
      return part.startsWith(marker) ? marker + part : part
    case 'boolean':
      return part
    case 'undefined':
      return `${marker}nothing`
    case 'number':
      return Number.isFinite(part) ? part : `${marker}number ${part}`
    case 'object':
      if (part instanceof Uint8Array) return `${marker}bytes ${bytesToBase64(part)}`
      if (part === null || Array.isArray(part) || isPlainObject(part)) return part
      break
  }
  throw new TypeError(`A value of the kind ${kindOf(part)} cannot be sent between page and main process.`)
}

function decodePart(part: unknown): unknown {
  if (typeof part !== 'string' || !part.startsWith(marker)) return part
  const text = part.slice(marker.length)
  if (text.startsWith(marker)) return text
  if (text.startsWith('bytes ')) return base64ToBytes(text.slice('bytes '.length))
  if (text.startsWith('number ')) return Number(text.slice('number '.length))
  return undefined
}

const isPlainObject = (value: object) => {
  const prototype: unknown = Object.getPrototypeOf(value)
  return prototype === null || Object.getPrototypeOf(prototype) === null
}

const kindOf = (value: unknown) =>
  typeof value === 'object' && value !== null ? value.constructor.name : typeof value
