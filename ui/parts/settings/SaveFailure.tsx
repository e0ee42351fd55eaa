import { FailedNotice } from '../../kit/operations/FailedNotice.tsx'

export const saveFailure = 'Couldn’t save the setting'

/** Under the control whose change was not kept; nothing without an error. */
export function SaveFailure({ error }: { readonly error: string | undefined }) {
  return <FailedNotice failure={saveFailure} error={error} />
}
