import * as z from 'zod/mini'
import { firstRunSteps } from '#core/contract/records/athlete-records.ts'
import { day, entityId, type Infer, oneOf, optional } from '#core/contract/records/fields.ts'
import { nightTrackers } from '#core/schedule/tracker-readings.ts'

/* @__NO_SIDE_EFFECTS__ */
function route<const Screen extends string, const Fields extends Readonly<Record<string, z.ZodMiniType>>>(
  screen: Screen,
  fields: Fields,
) {
  return z.object({ screen: z.literal(screen), ...fields })
}

/** A place of the page, as its address names it. */
export type Route = Infer<typeof Route>
export type ScreenName = Route['screen']
export type RouteOf<Screen extends ScreenName> = Extract<Route, { readonly screen: Screen }>

const Route = z.discriminatedUnion('screen', [
  route('home', {}),
  route('week', {
    week: optional(day),
    zoom: optional(oneOf(['month', 'plan'])),
    month: optional(day),
    sheet: optional(oneOf(['usual', 'change'])),
  }),
  route('goal', { change: optional(z.literal(true)) }),
  route('workouts', { workoutId: optional(entityId) }),
  route('customize', { workoutId: entityId }),
  route('plans', { planId: optional(entityId) }),
  route('history', { rideId: optional(entityId) }),
  route('you', {}),
  route('yourWeek', {}),
  route('changes', {}),
  route('health', {
    tracker: optional(oneOf(nightTrackers)),
    range: optional(oneOf(['night', '7d', '1m', '3m', '6m'])),
    day: optional(day),
  }),
  route('integrations', { section: optional(oneOf(['rides', 'nights', 'assistants'])) }),
  route('devices', {}),
  route('settings', { sheet: optional(z.literal('planChanges')) }),
  route('howItWorks', {}),
  route('debug', {}),
  route('firstRun', { step: optional(oneOf(firstRunSteps)) }),
])

type Fields = Readonly<Record<string, unknown>>

interface Path {
  readonly screen: ScreenName
  /** A part that begins with a colon holds the route's field of that name. */
  readonly parts: readonly string[]
  readonly fixed: Fields
}

/** In the order they are matched: fixed words before ids. Of a place with several, the first is its address. */
const paths: readonly Path[] = [
  path('home', '/'),
  path('week', '/week'),
  path('week', '/week/month', { zoom: 'month' }),
  path('week', '/week/month/:month', { zoom: 'month' }),
  path('week', '/week/plan', { zoom: 'plan' }),
  path('week', '/week/usual', { sheet: 'usual' }),
  path('week', '/week/change', { sheet: 'change' }),
  path('week', '/week/:week'),
  path('goal', '/goal'),
  path('goal', '/goal/change', { change: true }),
  path('customize', '/library/workouts/new', { workoutId: 'new' }),
  path('customize', '/library/workouts/:workoutId/customize'),
  path('workouts', '/library/workouts'),
  path('workouts', '/library/workouts/:workoutId'),
  path('plans', '/library/plans'),
  path('plans', '/library/plans/:planId'),
  path('integrations', '/connections'),
  path('integrations', '/connections/:section'),
  path('integrations', '/rides/bring', { section: 'rides' }),
  path('integrations', '/settings/connections'),
  path('integrations', '/integrations'),
  path('history', '/rides'),
  path('history', '/rides/:rideId'),
  path('you', '/you'),
  path('yourWeek', '/you/week'),
  path('changes', '/you/changes'),
  path('health', '/nights'),
  path('health', '/nights/:range'),
  path('health', '/nights/:range/:day'),
  path('health', '/nights/:tracker'),
  path('health', '/nights/:tracker/:range'),
  path('health', '/nights/:tracker/:range/:day'),
  path('devices', '/devices'),
  path('settings', '/settings'),
  path('settings', '/settings/changes-without-asking', { sheet: 'planChanges' }),
  path('howItWorks', '/settings/how-ormelo-works'),
  path('debug', '/debug'),
  path('firstRun', '/first-run'),
  path('firstRun', '/first-run/:step'),
]

/** The place that an address such as `#/week/plan` names, or nothing when it names none. */
export function routeOfAddress(address: string): Route | undefined {
  const parts = partsOf(address.replace(/^#/, ''))
  for (const { screen, parts: wanted, fixed } of paths) {
    const named = namedFields(wanted, parts)
    const place = named && Route.safeParse({ screen, ...fixed, ...named })
    if (place?.success) return place.data
  }
  return undefined
}

export function addressOfRoute(place: Route): string {
  const { screen, ...fields } = place
  const given = Object.entries(fields).filter(([, value]) => value !== undefined)
  const exact = paths.find(
    (candidate) =>
      candidate.screen === screen &&
      given.length === Object.keys(candidate.fixed).length + candidate.parts.filter(isField).length &&
      given.every(([name, value]) => candidate.fixed[name] === value || candidate.parts.includes(`:${name}`)),
  )
  // a field that has no place in the address is left out of it
  const { parts } = exact ?? paths.find((candidate) => candidate.screen === screen)!
  const values = new Map(given)
  return `#/${parts.map((part) => (isField(part) ? written(part, values.get(part.slice(1))) : part)).join('/')}`
}

function path(screen: ScreenName, template: string, fixed: Fields = {}): Path {
  return { screen, parts: partsOf(template), fixed }
}

function partsOf(text: string): readonly string[] {
  return text.split('/').filter((part) => part !== '')
}

function isField(part: string): boolean {
  return part.startsWith(':')
}

function namedFields(wanted: readonly string[], parts: readonly string[]): Fields | undefined {
  if (parts.length !== wanted.length) return undefined
  const fields: Record<string, unknown> = {}
  for (const [index, part] of wanted.entries()) {
    const given = parts[index]!
    if (isField(part)) fields[part.slice(1)] = read(part, given)
    else if (part !== given) return undefined
  }
  return fields
}

// a tracker stands in addresses as "eight-sleep", in records as "eight_sleep"
function written(field: string, value: unknown): string {
  const text = String(value)
  return field === ':tracker' ? text.replaceAll('_', '-') : encodeURIComponent(text)
}

function read(field: string, given: string): string {
  if (field === ':tracker') return given.replaceAll('-', '_')
  try {
    return decodeURIComponent(given)
  } catch {
    // typed by hand: it is then no id that anybody has
    return given
  }
}
