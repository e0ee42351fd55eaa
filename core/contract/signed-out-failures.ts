import type { EntityId } from '../base/ids.ts'
import { ActivityBatch } from './activity-records.ts'
import type { ApiClient } from './api-client.ts'

/** Without an account only failures are told, under the id of the installation. */
export async function sendSignedOutFailures(
  api: Pick<ApiClient, 'activity.installEvents'>,
  installId: EntityId,
  batch: unknown,
): Promise<void> {
  const checked = ActivityBatch.safeParse(batch)
  if (!checked.success || checked.data.events.some(({ kind }) => kind !== 'failed')) {
    throw new Error('Invalid events')
  }
  await api['activity.installEvents']({ body: { ...checked.data, installId } })
}
