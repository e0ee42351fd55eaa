import type { EntityId } from '#core/base/ids.ts'
import type { Anchor } from '#core/contract/records/goal-records.ts'
import { plain, recordTable } from '../database/record-table.ts'
import type { SqlAccess } from '../database/sql-access.ts'

/** The rider's measured and estimated reference values. */
export interface AnchorStore {
  /** By kind, the newest of each first. */
  list(): Promise<readonly Anchor[]>
  get(id: EntityId): Promise<Anchor | undefined>
  put(anchor: Anchor): Promise<void>
}

const anchors = recordTable<Anchor>('anchor', {
  id: plain,
  kind: plain,
  value: plain,
  low: plain,
  high: plain,
  state: plain,
  source: plain,
  method: plain,
  rideId: plain,
  derivedFrom: plain,
  evidenceCount: plain,
  measuredAt: plain,
  tightenedBy: plain,
  createdAt: plain,
  updatedAt: plain,
})

export const readAnchor = anchors.get
export const putAnchor = anchors.put

export function createAnchorStore(db: SqlAccess): AnchorStore {
  return {
    list: () => anchors.select(db, 'ORDER BY kind, measured_at DESC, id DESC'),
    get: (id) => readAnchor(db, id),
    put: (anchor) => putAnchor(db, anchor),
  }
}
