import { clipText } from '#core/base/clip-text.ts'
import { present } from '#core/base/present.ts'
import type { ReportDevice } from '#core/contract/records/activity-records.ts'
import { type TrainerFamily, trainerFamilyOf } from '#core/contract/records/trainer-family.ts'
import type { PairedDevice } from '#core/devices/records.ts'

/** The trainers that the makers have ridden themselves. */
const testedFamilies: ReadonlySet<string> = new Set<TrainerFamily>()

export function isTestedTrainer(family: TrainerFamily): boolean {
  return testedFamilies.has(family)
}

export function describeReportDevice(device: PairedDevice, logName: string): ReportDevice {
  const { name, info, kinds } = device
  const family = trainerFamilyOf({ name, ...info })
  return present({
    name: clipped(name, 80) ?? 'Unnamed device',
    family,
    tested: isTestedTrainer(family),
    manufacturer: clipped(info.manufacturer, 80),
    model: clipped(info.model, 80),
    firmware: clipped(info.firmware, 40),
    kinds: [...new Set(kinds)],
    logName,
  })
}

function clipped(text: string | undefined, limit: number): string | undefined {
  return clipText(text ?? '', limit) || undefined
}
