/*
 * Holds the state of the library's filter and turns it into a query. The filter is never changed
 * in place: clearing it makes a new one from the defaults. The query leaves out each condition
 * that is not set, while order and page are always sent.
 */
import type { LibraryQuery, WorkoutKind, WorkoutSort } from '../contract/records/library-views.ts'
import type { PowerZoneNumber } from '../training/zones.ts'

/** What the rider looks for in the workout library. */
export interface LibraryFilter {
  readonly search: string
  readonly zone: 'any' | 'test' | WorkoutKind | PowerZoneNumber
  readonly duration: DurationBand
  readonly show: 'all' | 'custom' | 'imported'
  readonly sort: WorkoutSort
}

/**
 * Derived from the table below, so a new band there is accepted by the filter at once.
 */
type DurationBand = (typeof libraryDurationBands)[number]['value']

interface Band {
  readonly value: string
  readonly label: string
  readonly minSeconds?: number
  readonly maxSeconds?: number
}

/**
 * Each band starts one second after the last one ends: 3600 s is in "30to60" and 3601 s in
 * "60to90". A missing limit leaves that side open.
 */
export const libraryDurationBands = [
  { value: 'any', label: 'Any length' },
  { value: 'upTo30', label: 'Up to 30 min', maxSeconds: 1800 },
  { value: '30to60', label: '30 min to 1 h', minSeconds: 1801, maxSeconds: 3600 },
  { value: '60to90', label: '1 h to 1½ h', minSeconds: 3601, maxSeconds: 5400 },
  { value: '90to120', label: '1½ h to 2 h', minSeconds: 5401, maxSeconds: 7200 },
  { value: 'over120', label: 'Over 2 h', minSeconds: 7201 },
] as const satisfies readonly Band[]

export const librarySortOptions: readonly { readonly value: WorkoutSort; readonly label: string }[] = [
  { value: 'name', label: 'Name' },
  { value: 'shortest', label: 'Shortest first' },
  { value: 'longest', label: 'Longest first' },
  { value: 'easiest', label: 'Easiest first' },
  { value: 'hardest', label: 'Hardest first' },
]

export const defaultLibraryFilter: LibraryFilter = {
  search: '',
  zone: 'any',
  duration: 'any',
  show: 'all',
  sort: 'name',
}

/** Everything is listed again, in the order that the rider chose. */
export function clearedFilter({ sort }: LibraryFilter): LibraryFilter {
  return { ...defaultLibraryFilter, sort }
}

export function isLibraryFilterActive({ search, zone, duration, show }: LibraryFilter): boolean {
  // The order is left out on purpose, as sorting hides nothing; a search of spaces alone does not
  // count either.
  return search.trim() !== '' || zone !== 'any' || duration !== 'any' || show !== 'all'
}

export function libraryQuery(filter: LibraryFilter, offset: number, limit: number): LibraryQuery {
  const search = filter.search.trim()
  // A match exists for every value that the filter's type allows, since the type comes from this
  // same table.
  const { minSeconds, maxSeconds }: Band = libraryDurationBands.find(
    ({ value }) => value === filter.duration,
  )!
  return {
    ...(search ? { search } : {}),
    ...zoneQuery(filter.zone),
    ...(minSeconds === undefined ? {} : { minSeconds }),
    ...(maxSeconds === undefined ? {} : { maxSeconds }),
    ...(filter.show === 'all' ? {} : { [filter.show]: true }),
    sort: filter.sort,
    offset,
    limit,
  }
}

/**
 * A number asks for a power zone and a word for a kind of workout: 5 gives zone 5, "sweetSpot"
 * gives that kind.
 */
function zoneQuery(zone: LibraryFilter['zone']): LibraryQuery {
  if (zone === 'any') return {}
  if (zone === 'test') return { test: true }
  return typeof zone === 'number' ? { zone } : { kind: zone }
}
