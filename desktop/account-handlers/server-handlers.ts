import { parseFlag, parseProvider, requireText } from '#account/input-checks.ts'
import type { AccountSync } from '#account/sync/account-sync.ts'
import type { Integrations } from '#account/sync/integrations.ts'
import { recordOf } from '#core/base/unknown-values.ts'
import type { IntegrationCalls, SyncCalls } from '#core/contract/account-calls.ts'
import { BedSide } from '#core/contract/records/integration-records.ts'
import { type Handlers, parseWith } from './handlers.ts'

const maxNights = 5000

export interface ServerHandlerOptions {
  readonly sync: AccountSync
  readonly integrations: Integrations
}

export function serverHandlers({
  sync,
  integrations,
}: ServerHandlerOptions): Handlers<SyncCalls & IntegrationCalls> {
  return {
    'sync:status': () => sync.status.get(),
    'sync:now': () => sync.syncNow(),
    'sync:pending': () => sync.pendingCount(),
    'integrations:list': () => integrations.list(),
    'integrations:linkStrava': () => integrations.linkStrava(),
    'integrations:setAutoUpload': (on) => integrations.setAutoUpload(parseFlag(on, 'setting')),
    'integrations:disconnectStrava': () => integrations.disconnectStrava(),
    'integrations:stravaArchive': () => integrations.stravaArchive(),
    'integrations:sendStravaArchiveLink': (link) =>
      integrations.sendStravaArchiveLink(requireText(link, 'link')),
    'integrations:exportRide': (id) => integrations.exportRide(requireText(id, 'ride id')),
    'integrations:exportsOf': (id) => integrations.exportsOf(requireText(id, 'ride id')),
    'integrations:connectEightSleep': (signIn) => integrations.connectEightSleep(parseSignIn(signIn)),
    'integrations:checkEightSleep': () => integrations.checkEightSleep(),
    'integrations:refreshEightSleep': () => integrations.refreshEightSleep(),
    'integrations:disconnectEightSleep': () => integrations.disconnectEightSleep(),
    'integrations:linkWahoo': () => integrations.linkWahoo(),
    'integrations:checkWahoo': () => integrations.checkWahoo(),
    'integrations:disconnectWahoo': () => integrations.disconnectWahoo(),
    'integrations:linkGarmin': () => integrations.linkGarmin(),
    'integrations:disconnectGarmin': () => integrations.disconnectGarmin(),
    'integrations:linkOura': () => integrations.linkOura(),
    'integrations:checkOura': () => integrations.checkOura(),
    'integrations:disconnectOura': () => integrations.disconnectOura(),
    'integrations:connectSleepNumber': (signIn) => {
      const checked = parseSignIn(signIn)
      return integrations.connectSleepNumber({ ...checked, side: parseSide(recordOf(signIn)?.side) })
    },
    'integrations:checkSleepNumber': () => integrations.checkSleepNumber(),
    'integrations:setSleepNumberSide': (side) => integrations.setSleepNumberSide(parseSide(side)),
    'integrations:disconnectSleepNumber': () => integrations.disconnectSleepNumber(),
    'integrations:wellness': (provider, limit) => {
      const known = parseProvider(provider)
      if (!Number.isInteger(limit) || Number(limit) < 1 || Number(limit) > maxNights) {
        throw new Error('Invalid limit')
      }
      return integrations.wellness(known, Number(limit))
    },
    'integrations:wellnessDetail': (id) => integrations.wellnessDetail(requireText(id, 'day id')),
    'integrations:assistants': () => integrations.assistants(),
    'integrations:disconnectAssistant': (id) =>
      integrations.disconnectAssistant(requireText(id, 'assistant id')),
  }
}

function parseSignIn(value: unknown) {
  const signIn = recordOf(value)
  if (!signIn) throw new Error('Invalid sign-in')
  return { email: requireText(signIn.email, 'email'), password: requireText(signIn.password, 'password') }
}

function parseSide(value: unknown): BedSide {
  return parseWith(BedSide, value, 'Invalid side')
}
