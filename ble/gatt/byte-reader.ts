/** The only error that bytes from outside can cause. */
export class ParseError extends Error {
  override readonly name = 'ParseError'
}

/** A cursor over little-endian bytes. The label names the value in messages. */
export class ByteReader {
  readonly #view: DataView
  readonly #label: string
  #position = 0

  constructor(bytes: Uint8Array, label: string) {
    this.#view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength)
    this.#label = label
  }

  get remaining(): number {
    return this.#view.byteLength - this.#position
  }

  uint8(): number {
    return this.#view.getUint8(this.#take(1))
  }

  uint16(): number {
    return this.#view.getUint16(this.#take(2), true)
  }

  int16(): number {
    return this.#view.getInt16(this.#take(2), true)
  }

  uint24(): number {
    const offset = this.#take(3)
    return this.#view.getUint16(offset, true) + this.#view.getUint8(offset + 2) * 0x10000
  }

  uint32(): number {
    return this.#view.getUint32(this.#take(4), true)
  }

  /** A copy of what is left, without moving on. */
  rest(): Uint8Array {
    const { buffer, byteOffset, byteLength } = this.#view
    return new Uint8Array(buffer, byteOffset + this.#position, byteLength - this.#position).slice()
  }

  #take(count: number): number {
    const offset = this.#position
    if (this.remaining < count) {
      const found = `${this.remaining} left of ${this.#view.byteLength}`
      throw new ParseError(
        `${this.#label}: truncated (needed ${count} byte(s) at offset ${offset}, ${found})`,
      )
    }
    this.#position += count
    return offset
  }
}

/** Malformed bytes are dropped with a warning; the device goes on. */
export function parseOrWarn<T>(
  parse: (bytes: Uint8Array) => T,
  bytes: Uint8Array,
  warn: (message: string) => void,
): T | undefined {
  try {
    return parse(bytes)
  } catch (error) {
    if (!(error instanceof ParseError)) throw error
    warn(`Ignoring malformed data. ${error.message}`)
    return undefined
  }
}
