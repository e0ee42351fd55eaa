import type { DeviceRequest } from '#core/devices/messages.ts'
import type { Figure } from './figure.ts'
import { type Rider, withApp } from './rider.ts'
import { median } from './timing.ts'

const runs = 150

export async function pageCallFigures({ userData }: Rider): Promise<readonly Figure[]> {
  const { calls, requests } = await withApp({ userData }, ({ page }) => page.evaluate(timeCalls, runs))
  return [
    { what: 'A setting read by the page; an empty call', ...mediansOf(calls), aim: { times: 1.5 } },
    {
      what: 'A trainer command, from page to trainer; an empty request',
      ...mediansOf(requests),
      aim: { times: 1.5 },
    },
  ]
}

function mediansOf(times: readonly { readonly empty: number; readonly full: number }[]) {
  return {
    value: { ms: median(times.map(({ full }) => full)) },
    floor: { ms: median(times.map(({ empty }) => empty)) },
  }
}

/** Runs in the page. */
async function timeCalls(runs: number) {
  const { invoke, sendDeviceCommand, onDeviceEvent } = window.ormelo
  const waiting = new Map<number, () => void>()
  onDeviceEvent((event) => {
    if (event.type === 'response') waiting.get(event.requestId)?.()
  })
  const ask = (request: DeviceRequest) =>
    new Promise<void>((resolve) => {
      const requestId = waiting.size + 1
      waiting.set(requestId, resolve)
      sendDeviceCommand({ type: 'request', requestId, request })
    })
  const nothing: DeviceRequest = { name: 'cancelPair', deviceId: 'nobody' }

  const timeOfCall = async (call: () => Promise<unknown>) => {
    const startedAt = performance.now()
    await call()
    return performance.now() - startedAt
  }
  /** The trainer takes a while to answer, but what is asked right behind a command is answered once that is written. */
  const timeToWrite = async (request: DeviceRequest) => {
    const startedAt = performance.now()
    const answered = ask(request)
    await ask(nothing)
    const ms = performance.now() - startedAt
    await answered
    return ms
  }

  const calls = []
  for (let run = 0; run < runs; run += 1) {
    calls.push({
      empty: await timeOfCall(() => invoke('window:getMode')),
      full: await timeOfCall(() => invoke('storage:get', 'athlete.ftpWatts')),
    })
  }
  await ask({ name: 'pair', deviceId: 'sim-trainer' })
  const requests = []
  for (let run = 0; run < runs; run += 1) {
    requests.push({
      empty: await timeToWrite(nothing),
      full: await timeToWrite({ name: 'setErgTarget', watts: 100 + run }),
    })
  }
  return { calls, requests }
}
