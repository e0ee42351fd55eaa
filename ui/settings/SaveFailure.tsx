import { Notice } from '../kit/Notice.tsx'
import { stripFailurePrefix } from '../kit/operations/strip-failure-prefix.ts'

export const saveFailure = "Couldn't save the setting"

/** Under the control whose change was not kept; nothing without an error. */
export function SaveFailure({ error }: { readonly error: string | undefined }) {
  if (error === undefined) return null
  return (
    <Notice tone="error" title={saveFailure}>
      {stripFailurePrefix(error, saveFailure)}
    </Notice>
  )
}
