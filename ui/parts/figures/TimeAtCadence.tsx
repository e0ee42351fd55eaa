import { type CadenceBands, cadenceBandBounds } from '#platform/ride/analysis/cadence-bands.ts'
import { TimeBars } from './TimeBars.tsx'

/** Bands fade with their distance from the one that most riders are best in. */
const usualBand = 4
const inkShares = [100, 56, 42, 32, 24]

export function TimeAtCadence({ cadence }: { readonly cadence: CadenceBands }) {
  return (
    <TimeBars
      label="Time at cadence"
      rows={cadence.secondsInBand.map((seconds, band) => ({
        key: band,
        name: (
          <>
            <b>{bandWords(band)}</b> rpm
          </>
        ),
        seconds,
        color: `color-mix(in srgb, var(--text) ${inkShares[Math.abs(band - usualBand)]}%, transparent)`,
      }))}
    />
  )
}

function bandWords(band: number): string {
  const [from, to] = [cadenceBandBounds[band - 1], cadenceBandBounds[band]]
  if (from === undefined) return `Under ${to}`
  return to === undefined ? `${from}+` : `${from}–${to}`
}
