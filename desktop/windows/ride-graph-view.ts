import { readFileSync } from 'node:fs'
import { writeFile } from 'node:fs/promises'
import { serialQueue } from '#core/base/serial-queue.ts'
import { recordOf } from '#core/base/unknown-values.ts'
import type { RideGraphView } from '#core/contract/bridge.ts'

export interface RideGraphViewFile {
  get(): RideGraphView
  /** The new view holds even when the file can't be written. */
  update(patch: Partial<RideGraphView>): RideGraphView
}

export function openRideGraphViewFile(
  path: string,
  logError: (message: string, error: unknown) => void,
): RideGraphViewFile {
  const writes = serialQueue()
  let view = readView(path)
  return {
    get: () => view,
    update(patch) {
      view = normalizeRideGraphView({ ...view, ...patch })
      const text = JSON.stringify(view)
      writes(() => writeFile(path, text)).catch((error: unknown) =>
        logError('[main] could not save the ride graph view', error),
      )
      return view
    },
  }
}

function normalizeRideGraphView(value: unknown): RideGraphView {
  const given = recordOf(value)
  return {
    heartRateOverlay: given?.heartRateOverlay === true,
    cadenceOverlay: given?.cadenceOverlay === true,
    zoomed: given?.zoomed === true,
  }
}

function readView(path: string): RideGraphView {
  try {
    return normalizeRideGraphView(JSON.parse(readFileSync(path, 'utf8')))
  } catch {
    return normalizeRideGraphView(undefined)
  }
}
