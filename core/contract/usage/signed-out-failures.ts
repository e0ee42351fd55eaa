import type { EntityId } from '../../base/ids.ts'
import type { ApiClient } from '../client/api-client.ts'
import { ActivityBatch } from '../records/activity-records.ts'
import { readAs } from '../records/fields.ts'

/** Without an account only failures are told, under the id of the installation. */
export async function sendSignedOutFailures(
  api: Pick<ApiClient, 'activity.installEvents'>,
  installId: EntityId,
  batch: unknown,
): Promise<void> {
  const checked = readAs(ActivityBatch, batch)
  if (!checked || checked.events.some(({ kind }) => kind !== 'failed')) {
    throw new Error('Invalid events')
  }
  await api['activity.installEvents']({ body: { ...checked, installId } })
}
