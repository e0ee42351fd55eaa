import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import type { EntityId } from '#core/base/ids.ts'
import { type ApiClient, createApiClient } from '#core/contract/client/api-client.ts'
import type { JsonValue } from '#core/contract/records/fields.ts'
import type { RideWithSamples } from '#core/contract/records/ride-records.ts'
import type { AccountUser } from '#core/contract/records/sign-in-records.ts'
import type {
  CatalogChange,
  LooseChange,
  PushChange,
  PushOutcome,
  SyncChange,
} from '#core/contract/records/sync-records.ts'
import { type AccountServer, type AccountServerOptions, startAccountServer } from './account-server.ts'
import { Refusal, type RouteHandlers } from './route-server.ts'

/** One request of a sync, before it is answered. */
export interface SyncCall {
  readonly name: 'catalog.pull' | 'sync.push' | 'sync.pull' | 'rides.samples'
  readonly user: AccountUser
  readonly changes: readonly PushChange[]
}

export interface SyncServer extends AccountServer {
  /** Signs the rider in on one more computer, whose line can be cut. */
  connect(email: string): Connection
  /** What the server has of the rider, deleted rows left out. */
  rows(userId: EntityId, entity?: string): readonly StoredRow[]
  hasSamples(rideId: EntityId): boolean
  /** A ride that a linked service sends to the server. */
  bringIn(userId: EntityId, ride: RideWithSamples): void
  /** Puts a row there as another version of the application would. */
  put(userId: EntityId, change: LooseChange): void
  /** Called before each request: it may wait, or throw what is to be answered. */
  before: (call: SyncCall) => void | Promise<void>
  /** Gives the reason to refuse a change for. */
  refuses: (change: PushChange) => string | undefined
}

export interface Connection {
  readonly user: AccountUser
  readonly api: ApiClient
  /** While it is false, no request gets through. */
  online: boolean
}

export interface StoredRow {
  readonly entity: string
  readonly id: EntityId
  readonly updatedAt: string
  /** Nothing once it is deleted. */
  readonly row?: Readonly<Record<string, JsonValue>>
  /** Its place in the order of the changes. */
  readonly at: number
}

export interface SyncServerOptions extends Omit<AccountServerOptions, 'handlers'> {
  readonly catalog?: readonly CatalogChange[]
  /** Further routes, or other answers. */
  readonly handlers?: RouteHandlers
}

/** A server on this computer that keeps riders' data as the real one does: the newer row wins. */
export async function startSyncServer({
  catalog = [],
  handlers: further,
  ...options
}: SyncServerOptions = {}): Promise<SyncServer> {
  const riders = new Map<EntityId, Map<string, StoredRow>>()
  const samples = new Map<EntityId, string>()
  const files = await startSampleFiles(samples)
  let changes = 0
  const hooks: Pick<SyncServer, 'before' | 'refuses'> = { before: () => {}, refuses: () => undefined }

  const rowsOf = (userId: EntityId) => {
    const rows = riders.get(userId) ?? new Map<string, StoredRow>()
    riders.set(userId, rows)
    return rows
  }
  const store = (userId: EntityId, { entity, id, updatedAt, ...change }: LooseChange) => {
    changes += 1
    const row = change.op === 'upsert' ? { row: change.row } : {}
    rowsOf(userId).set(`${entity} ${id}`, { entity, id, updatedAt, at: changes, ...row })
  }

  const push = (userId: EntityId, change: PushChange): PushOutcome => {
    const { entity, id, updatedAt } = change
    const reason = hooks.refuses(change)
    if (reason) return { entity, id, outcome: 'rejected', reason }
    const known = rowsOf(userId).get(`${entity} ${id}`)
    if (known && known.updatedAt >= updatedAt)
      return { entity, id, outcome: 'stale', current: changeOf(known) }
    if (change.op === 'delete') {
      store(userId, change)
      return { entity, id, outcome: 'applied' }
    }
    let row: Readonly<Record<string, unknown>> = change.row
    if (change.entity === 'ride') {
      const { samples: sent, rr, raw: _, ...ride } = change.row
      if (sent) samples.set(id, JSON.stringify({ samples: sent, rr }))
      row = ride
    }
    if (change.entity === 'athlete') {
      const merged = Object.entries({ ftpWatts: 175, ...known?.row, ...change.row, updatedAt })
      row = Object.fromEntries(merged.filter(([, value]) => value !== null))
    }
    store(userId, { entity, id, updatedAt, op: 'upsert', row: JSON.parse(JSON.stringify(row)) })
    return { entity, id, outcome: 'applied' }
  }

  const handlers = ({ userOf }: Pick<AccountServer, 'userOf'>): RouteHandlers => {
    const begin = async (name: SyncCall['name'], token?: string, sent: readonly PushChange[] = []) => {
      const user = userOf(token)
      await hooks.before({ name, user, changes: sent })
      return user
    }
    return {
      async 'catalog.pull'({ token, query: { since, limit } }) {
        await begin('catalog.pull', token)
        const end = Number(since) + limit
        return {
          changes: catalog.slice(Number(since), end),
          next: String(Math.min(end, catalog.length)),
          more: end < catalog.length,
          remaining: Math.max(0, catalog.length - end),
        }
      },
      async 'sync.push'({ token, body }) {
        const user = await begin('sync.push', token, body.changes)
        return { results: body.changes.map((change) => push(user.id, change)) }
      },
      async 'sync.pull'({ token, query: { since, limit } }) {
        const user = await begin('sync.pull', token)
        const later = [...rowsOf(user.id).values()]
          .filter(({ at }) => at > Number(since))
          .toSorted((a, b) => a.at - b.at)
        const page = later.slice(0, limit)
        return {
          // its reader is the client's own: what that can't read is part of the test
          changes: page.map(changeOf) as unknown as readonly SyncChange[],
          next: String(page.at(-1)?.at ?? since),
          more: later.length > page.length,
        }
      },
      async 'rides.samples'({ token, params: { id = '' } }) {
        const user = await begin('rides.samples', token)
        if (!rowsOf(user.id).get(`ride ${id}`)?.row)
          throw new Refusal(404, 'not_found', 'There is no such ride.')
        return samples.has(id) ? { url: `${files.baseUrl}/${id}` } : {}
      },
      'rides.started': () => ({ ok: true }),
      'activity.events': () => ({ ok: true }),
      'integrations.list': () => [],
      ...further,
    }
  }

  const server = await startAccountServer({ ...options, handlers })
  return Object.assign(hooks, server, {
    rows: (userId: EntityId, entity?: string) =>
      [...rowsOf(userId).values()].filter((stored) => stored.row && (!entity || stored.entity === entity)),
    hasSamples: (rideId: EntityId) => samples.has(rideId),
    put: store,
    bringIn(userId: EntityId, { samples: ridden, rr, ...ride }: RideWithSamples) {
      samples.set(ride.id, JSON.stringify({ samples: ridden, rr }))
      const row = JSON.parse(JSON.stringify(ride))
      store(userId, { entity: 'ride', id: ride.id, updatedAt: ride.updatedAt, op: 'upsert', row })
    },
    connect: (email: string) => connect(server, email),
    async close() {
      await Promise.all([server.close(), files.close()])
    },
  })
}

function changeOf({ entity, id, updatedAt, row }: StoredRow): LooseChange {
  return row ? { entity, id, updatedAt, op: 'upsert', row } : { entity, id, updatedAt, op: 'delete' }
}

function connect(server: AccountServer, email: string): Connection {
  const { user, tokens } = server.signIn(email)
  const connection: Connection = {
    user,
    online: true,
    api: createApiClient({
      baseUrl: server.baseUrl,
      getAccessToken: async () => tokens.accessToken,
      refresh: async () => undefined,
      async fetch(...request) {
        if (!connection.online) throw new TypeError('The line is cut.')
        const answer = await fetch(...request)
        // a line that was cut meanwhile loses the answer
        if (!connection.online) throw new TypeError('The line is cut.')
        return answer
      },
    }),
  }
  return connection
}

async function startSampleFiles(samples: ReadonlyMap<EntityId, string>) {
  const server = createServer((request, response) => {
    const body = samples.get(request.url?.slice(1) ?? '')
    response.writeHead(body ? 200 : 404, { 'content-type': 'application/json' }).end(body)
  })
  await new Promise<void>((ready) => {
    server.listen(0, '127.0.0.1', ready)
  })
  return {
    baseUrl: `http://127.0.0.1:${(server.address() as AddressInfo).port}`,
    close: () =>
      new Promise<void>((resolve) => {
        server.close(() => resolve())
        server.closeAllConnections()
      }),
  }
}
