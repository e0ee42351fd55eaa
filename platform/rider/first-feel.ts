import { instantOf } from '#core/base/days.ts'
import { appSettings, type StartChange } from '#core/contract/settings/app-settings.ts'
import type { PageServices } from '../services-record.ts'

type Services = Pick<PageServices, 'athlete' | 'baseline' | 'storage'>

/** Sets the rides from a lower FTP after a first ride that felt hard. */
export async function takeLowerStart(
  services: Services,
  { from, to }: Pick<StartChange, 'from' | 'to'>,
  nowMs: number,
): Promise<StartChange> {
  await moveStart(services, from, to)
  const change = { from, to, at: instantOf(nowMs) }
  await services.storage.setSetting(appSettings.feelChange, change)
  await services.storage.setSetting(appSettings.feelWaiting, undefined)
  return change
}

export async function undoLowerStart(services: Services, { from, to }: StartChange): Promise<void> {
  await moveStart(services, to, from)
  await services.storage.setSetting(appSettings.feelChange, undefined)
}

/** An FTP that was set since must not be lost to an old question. */
async function moveStart(
  { athlete, baseline }: Services,
  from: StartChange['from'],
  to: StartChange['to'],
): Promise<void> {
  const { ftpWatts } = await athlete.latest()
  if (ftpWatts !== from.setFrom) throw new Error(`You have set your FTP to ${ftpWatts} W since.`)
  const { measuredAt: _, ...point } = to
  await baseline.setStartingPoint(point)
}
