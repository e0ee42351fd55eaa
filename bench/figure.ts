/** One line of the table. */
export interface Figure {
  readonly what: string
  readonly value: Amount
  /** What the same machine needs at the same moment for the least that such work can be. */
  readonly floor?: Amount
  readonly aim: Aim
}

export type Amount = { readonly ms: number } | { readonly bytes: number }

/** As a multiple of the floor, or as an amount of its own. */
export type Aim = { readonly times: number } | Amount

const widths = [66, 10, 10, 8, 8] as const

export function printHeading(): void {
  printRow('', 'measured', 'floor', 'ratio', 'aim')
}

export function printFigure({ what, value, floor, aim }: Figure): void {
  const ratio = floor && sizeOf(value) / sizeOf(floor)
  const isMissed = 'times' in aim ? (ratio ?? 0) > aim.times : sizeOf(value) > sizeOf(aim)
  printRow(
    what,
    wordsOf(value),
    floor ? wordsOf(floor) : '',
    ratio === undefined ? '' : `${ratio.toFixed(2)} ×`,
    'times' in aim ? `${aim.times} ×` : wordsOf(aim),
    isMissed ? 'missed' : '',
  )
}

function printRow(what: string, ...columns: readonly string[]): void {
  const cells = columns.map((text, index) => text.padStart(widths[index + 1] ?? 8))
  console.log([what.padEnd(widths[0]), ...cells].join('').trimEnd())
}

function sizeOf(amount: Amount): number {
  return 'ms' in amount ? amount.ms : amount.bytes
}

function wordsOf(amount: Amount): string {
  if ('bytes' in amount) return `${(amount.bytes / 1e6).toFixed(amount.bytes < 1e7 ? 2 : 0)} MB`
  const { ms } = amount
  if (ms < 1) return `${(ms * 1000).toPrecision(3)} µs`
  return ms < 100 ? `${ms.toPrecision(3)} ms` : `${Math.round(ms)} ms`
}
