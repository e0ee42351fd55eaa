import type { Instant } from '#core/base/days.ts'
import type { EntityId } from '#core/base/ids.ts'
import { ModelFit } from '#core/contract/records/estimate-records.ts'
import { readAs } from '#core/contract/records/fields.ts'
import { json, plain, recordTable } from '../database/record-table.ts'
import type { SqlAccess, SqlRow } from '../database/sql-access.ts'

const fits = recordTable<ModelFit>('model_fit', {
  id: plain,
  kind: plain,
  method: plain,
  params: json,
  windowFrom: plain,
  windowTo: plain,
  fittedAt: plain,
  createdAt: plain,
  updatedAt: plain,
})
const candidates = 5

export const putModelFit = fits.put

/** Nothing for a fit that this version cannot read. */
export async function getModelFit(db: SqlAccess, id: EntityId): Promise<ModelFit | undefined> {
  const [row] = await db.query(`SELECT ${fits.columns} FROM model_fit WHERE id = ?`, [id])
  return row && modelFitFromRow(row)
}

/** The newest fit whose rides all lie before the instant. */
export async function latestModelFitBefore(
  db: SqlAccess,
  kind: ModelFit['kind'],
  at: Instant,
): Promise<ModelFit | undefined> {
  const rows = await db.query(
    `SELECT ${fits.columns} FROM model_fit WHERE kind = ? AND window_to < ?
     ORDER BY window_to DESC, fitted_at DESC, id DESC LIMIT ${candidates}`,
    [kind, at],
  )
  for (const row of rows) {
    const fit = modelFitFromRow(row)
    if (fit) return fit
  }
  return undefined
}

function modelFitFromRow(row: SqlRow): ModelFit | undefined {
  try {
    return readAs(ModelFit, fits.fromRow(row))
  } catch {
    return undefined
  }
}
