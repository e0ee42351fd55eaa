import { useObservableValue } from '../../kit/hooks/use-observable-value.ts'
import { Stack } from '../../kit/Layout.tsx'
import { LoadingLine } from '../../kit/LoadingLine.tsx'
import { Screen } from '../../kit/Screen.tsx'
import { usePlatform } from '../../parts/services/use-platform.tsx'
import { KeepRidesPrompt } from '../../parts/sign-in/KeepRidesPrompt.tsx'
import { useWay } from '../../parts/way/way.ts'
import { NewestChangesCard } from './changes/NewestChangesCard.tsx'
import { useChangesList } from './changes/use-changes-list.ts'
import { YourGoal } from './goal/YourGoal.tsx'
import { FitnessCard } from './numbers/FitnessCard.tsx'
import { ScheduleCard } from './ScheduleCard.tsx'
import styles from './YouScreen.module.css'

/** What Ormelo knows of the rider, each number to be changed in its place. */
export function YouScreen() {
  const loaded = useObservableValue(usePlatform().athlete.loaded)
  return (
    <Screen titleId="you-title" title="You">
      <KeepRidesPrompt />
      {loaded ? <Cards /> : <LoadingLine>Loading what Ormelo knows…</LoadingLine>}
    </Screen>
  )
}

function Cards() {
  const { main } = useObservableValue(usePlatform().goals.year)
  const { read, reload } = useChangesList()
  const canSetGoal = useWay().to({ screen: 'goal' }) !== undefined
  const hasOwnGoal = main !== undefined && main.kind !== 'plan'
  const goal = <YourGoal onChanged={reload} />
  return (
    <>
      {!hasOwnGoal && (main || canSetGoal) && goal}
      <div className={styles.columns}>
        <FitnessCard onChanged={reload} />
        <Stack gap="Cards">
          {hasOwnGoal && goal}
          <ScheduleCard />
          <NewestChangesCard read={read} />
        </Stack>
      </div>
    </>
  )
}
