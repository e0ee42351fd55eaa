/** What the messages of one kind hold, as the file says before the first of them. */
export interface FitDefinition {
  /** As it stands in the file, its header included. */
  readonly bytes: Uint8Array
  readonly isLittleEndian: boolean
  readonly dataSize: number
  readonly fields: number
  /** Where a message of this kind has its time, if it has one. */
  readonly timeAt: number | undefined
}

export const timeField = 253

export function readFitDefinition(bytes: Uint8Array, view: DataView, start: number): FitDefinition {
  const hasOwnFields = (view.getUint8(start) & 0x20) !== 0
  let fields = view.getUint8(start + 5)
  let at = start + 6
  let dataSize = 0
  let timeAt: number | undefined
  for (let field = 0; field < fields; field += 1, at += 3) {
    if (view.getUint8(at) === timeField) timeAt = dataSize
    dataSize += view.getUint8(at + 1)
  }
  if (hasOwnFields) {
    const ownFields = view.getUint8(at)
    at += 1
    for (let field = 0; field < ownFields; field += 1, at += 3) dataSize += view.getUint8(at + 1)
    fields += ownFields
  }
  return {
    bytes: bytes.subarray(start, at),
    isLittleEndian: view.getUint8(start + 2) === 0,
    dataSize,
    fields,
    timeAt,
  }
}
