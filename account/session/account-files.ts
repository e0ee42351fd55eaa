import type { EntityId } from '#core/base/ids.ts'

export function accountDbFileName(id: EntityId): string {
  return `${checkedId(id)}.db`
}

export function accountSecretsFileName(id: EntityId): string {
  return `${checkedId(id)}.secrets.json`
}

/** The rider's sign-ins at training sites, which the page must not reach. */
export function accountSitesFileName(id: EntityId): string {
  return `${checkedId(id)}.sites.json`
}

/** An id becomes part of a path, so it may hold nothing but its own letters and digits. */
export function isAccountId(id: string): boolean {
  return /^[a-z]+_[A-Za-z0-9]+$/.test(id)
}

function checkedId(id: EntityId): EntityId {
  if (!isAccountId(id)) throw new Error(`Not an account id: "${id}"`)
  return id
}
