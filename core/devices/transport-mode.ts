/** The values of `ORMELO_TRANSPORT`: what stands for Bluetooth in the device service. */
const transportModes = ['sim', 'adapter', 'adapter-sim-trainer'] as const
export type TransportMode = (typeof transportModes)[number]

export function parseTransportMode(value: string | undefined): TransportMode {
  if (!value) return 'sim'
  const mode = transportModes.find((known) => known === value)
  if (mode) return mode
  const expected = transportModes.map((known) => `"${known}"`).join(', ')
  throw new Error(`Unknown ORMELO_TRANSPORT "${value}" (expected ${expected})`)
}
