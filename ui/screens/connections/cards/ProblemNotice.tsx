import { FailedNotice } from '../../../kit/operations/FailedNotice.tsx'

export const cardFailure = 'That didn’t work'

/** Why something that the rider asked of a service or site did not work; nothing without an error. */
export function ProblemNotice(props: {
  readonly error: string | undefined
  readonly onDismiss?: () => void
}) {
  return <FailedNotice failure={cardFailure} {...props} />
}
