import { useObservableValue } from '../../kit/hooks/use-observable-value.ts'
import { LoadingLine } from '../../kit/LoadingLine.tsx'
import { Screen } from '../../kit/Screen.tsx'
import { usePlatform } from '../../parts/services/use-platform.tsx'
import { KeepRidesPrompt } from '../../parts/sign-in/KeepRidesPrompt.tsx'
import { NewestChangesCard } from './changes/NewestChangesCard.tsx'
import { useChangesList } from './changes/use-changes-list.ts'
import { YourGoal } from './goal/YourGoal.tsx'
import { FitnessCard } from './numbers/FitnessCard.tsx'
import { ScheduleCard } from './ScheduleCard.tsx'
import styles from './YouScreen.module.css'

/** Without one of these, nothing leads to that place. */
export interface YouScreenProps {
  readonly onOpenYourWeek?: (() => void) | undefined
  readonly onOpenNights?: (() => void) | undefined
  readonly onOpenChanges?: (() => void) | undefined
  readonly onOpenGoal?: ((mode: 'change' | 'set') => void) | undefined
}

/** What Ormelo knows of the rider, each number to be changed in its place. */
export function YouScreen(props: YouScreenProps) {
  const loaded = useObservableValue(usePlatform().athlete.loaded)
  return (
    <Screen titleId="you-title" title="You">
      <KeepRidesPrompt />
      {loaded ? <Cards {...props} /> : <LoadingLine>Loading what Ormelo knows…</LoadingLine>}
    </Screen>
  )
}

function Cards({ onOpenYourWeek, onOpenNights, onOpenChanges, onOpenGoal }: YouScreenProps) {
  const { main } = useObservableValue(usePlatform().goals.year)
  const { read, reload } = useChangesList()
  const hasOwnGoal = main !== undefined && main.kind !== 'plan'
  const goal = <YourGoal onOpenGoal={onOpenGoal} onChanged={reload} />
  return (
    <>
      {!hasOwnGoal && (main || onOpenGoal) && goal}
      <div className={styles.columns}>
        <FitnessCard onOpenNights={onOpenNights} onChanged={reload} />
        <div className={styles.side}>
          {hasOwnGoal && goal}
          {onOpenYourWeek && <ScheduleCard onOpenYourWeek={onOpenYourWeek} />}
          <NewestChangesCard read={read} onOpenChanges={onOpenChanges} />
        </div>
      </div>
    </>
  )
}
