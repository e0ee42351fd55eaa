import { createServer, type IncomingMessage } from 'node:http'
import type { AddressInfo } from 'node:net'
import { type ApiRoute, apiRoutes, type RouteName } from '#core/contract/client/api-routes.ts'
import { checkRecord, formatIssues } from '#core/contract/records/check-record.ts'
import type { Infer, Kind } from '#core/contract/records/fields.ts'

/** What a route is asked, checked by its records. */
export interface RouteRequest<Name extends RouteName> {
  readonly body: BodyOf<(typeof apiRoutes)[Name]>
  readonly query: QueryOf<(typeof apiRoutes)[Name]>
  readonly params: Readonly<Partial<Record<string, string>>>
  /** The bearer's token. */
  readonly token?: string
}

export type RouteHandlers = {
  readonly [Name in RouteName]?: (
    request: RouteRequest<Name>,
  ) => Promise<Infer<(typeof apiRoutes)[Name]['response']>> | Infer<(typeof apiRoutes)[Name]['response']>
}

/** Thrown by a handler, it becomes the error body of the answer. */
export class Refusal extends Error {
  readonly status: number
  readonly code: string

  constructor(status: number, code: string, message: string) {
    super(message)
    this.status = status
    this.code = code
  }
}

export interface RouteServer {
  readonly baseUrl: string
  close(): Promise<void>
}

/** A real server on this computer for the routes that it has handlers for. */
export async function startRouteServer(handlers: RouteHandlers): Promise<RouteServer> {
  const server = createServer(async (request, response) => {
    const { status, body } = await answer(handlers, request)
    response.writeHead(status, { 'content-type': 'application/json' }).end(JSON.stringify(body))
  })
  await new Promise<void>((ready) => {
    server.listen(0, '127.0.0.1', ready)
  })
  const { port } = server.address() as AddressInfo
  return {
    baseUrl: `http://127.0.0.1:${port}`,
    close: () =>
      new Promise((resolve) => {
        server.close(() => resolve())
        server.closeAllConnections()
      }),
  }
}

type BodyOf<Route> = Route extends { readonly body: infer Body extends Kind } ? Infer<Body> : undefined
type QueryOf<Route> = Route extends { readonly query: infer Query extends Kind } ? Infer<Query> : undefined

async function answer(handlers: RouteHandlers, request: IncomingMessage) {
  try {
    const { pathname, searchParams } = new URL(request.url ?? '', 'http://localhost')
    const found = findRoute(request.method ?? '', pathname)
    const handler = found && (handlers[found.name] as ((request: unknown) => unknown) | undefined)
    if (!handler) throw new Refusal(404, 'not_found', `Nothing answers ${request.method} ${pathname}.`)
    const { route, params } = found
    const token = /^Bearer (.+)$/.exec(request.headers.authorization ?? '')?.[1]
    if (route.auth && !token) throw new Refusal(401, 'unauthorized', 'Sign in again.')
    const body = route.body && checked(route.body, JSON.parse((await textOf(request)) || 'null'))
    const query = route.query && checked(route.query, Object.fromEntries(searchParams))
    return { status: 200, body: await handler({ body, query, params, token }) }
  } catch (error) {
    const { status, code, message } =
      error instanceof Refusal ? error : { status: 500, code: 'failed', message: String(error) }
    return { status, body: { error: { code, message } } }
  }
}

function findRoute(method: string, path: string) {
  for (const [name, route] of Object.entries(apiRoutes) as [RouteName, ApiRoute][]) {
    const pattern = new RegExp(`^${route.path.replace(/:(\w+)/g, '(?<$1>[^/]*)')}$`)
    const match = route.method === method && pattern.exec(path)
    if (!match) continue
    const params = Object.entries(match.groups ?? {}).map(([key, value]) => [key, decodeURIComponent(value)])
    return { name, route, params: Object.fromEntries(params) as Readonly<Record<string, string>> }
  }
  return undefined
}

function checked(kind: Kind, value: unknown): unknown {
  const result = checkRecord(kind, value)
  if (result.ok) return result.value
  throw new Refusal(400, 'invalid', formatIssues(result.issues))
}

async function textOf(request: IncomingMessage): Promise<string> {
  const pieces: Buffer[] = []
  for await (const piece of request) pieces.push(piece)
  return Buffer.concat(pieces).toString('utf8')
}
