import { CircleDashed, Minus } from 'lucide-react'
import { LinkButton } from '../../../kit/LinkButton.tsx'
import { VisuallyHidden } from '../../../kit/VisuallyHidden.tsx'
import styles from './RideSamplesStatus.module.css'
import type { LoadedRide } from './use-ride-samples.ts'

/** Says whether the seconds of a ride are still on their way. */
export function RideSamplesStatus({ samples }: { readonly samples: LoadedRide }) {
  const { state, arrived, retry } = samples
  return (
    <>
      {state.status === 'waiting' && state.slow && (
        <p className={styles.line}>
          <CircleDashed size={16} aria-hidden="true" /> Loading every second of this ride…
        </p>
      )}
      {state.status === 'failed' && (
        <p role="alert" className={styles.line}>
          <Minus size={16} aria-hidden="true" /> {state.message}
          <LinkButton onClick={retry}>Try again</LinkButton>
        </p>
      )}
      <VisuallyHidden>
        <span role="status">{arrived && 'Second-by-second graph ready'}</span>
      </VisuallyHidden>
    </>
  )
}
