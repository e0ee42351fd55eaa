import { useObservableValue } from '../kit/hooks/use-observable-value.ts'
import { usePlatform } from '../kit/hooks/use-platform.tsx'
import { Screen } from '../kit/Screen.tsx'
import { FitnessCard } from './numbers/FitnessCard.tsx'
import styles from './YouScreen.module.css'

export interface YouScreenProps {
  readonly onOpenNights?: (() => void) | undefined
}

/** What Ormelo knows of the rider, each number to be changed in its place. */
export function YouScreen({ onOpenNights }: YouScreenProps) {
  const loaded = useObservableValue(usePlatform().athlete.loaded)
  return (
    <Screen titleId="you-title" title="You">
      {loaded ? (
        <div className={styles.columns}>
          <FitnessCard onOpenNights={onOpenNights} onChanged={() => {}} />
        </div>
      ) : (
        <p role="status">Loading what Ormelo knows…</p>
      )}
    </Screen>
  )
}
