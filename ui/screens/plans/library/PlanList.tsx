import { type ReactNode, useMemo } from 'react'
import { appSettings } from '#core/contract/settings/app-settings.ts'
import { countNoun, formatCount } from '#core/words/numbers.ts'
import { groupPlansByPhase, type PlanGroup } from '#core/workouts/plan-sections.ts'
import { EmptyState } from '../../../kit/EmptyState.tsx'
import { useObservableValue } from '../../../kit/hooks/use-observable-value.ts'
import { LoadingLine } from '../../../kit/LoadingLine.tsx'
import { Notice } from '../../../kit/Notice.tsx'
import { FailedNotice } from '../../../kit/operations/FailedNotice.tsx'
import { stripFailurePrefix } from '../../../kit/operations/strip-failure-prefix.ts'
import { Screen } from '../../../kit/Screen.tsx'
import { usePlatform } from '../../../parts/services/use-platform.tsx'
import { CatalogDownloadNotice } from '../../workouts/index.ts'
import { PlanCard } from './PlanCard.tsx'
import styles from './PlanList.module.css'
import { openFailure, type useOpenedPlan } from './use-opened-plan.ts'
import { listFailure, usePlanLibrary } from './use-plan-library.ts'

/** The plans of the library by phase and category. */
export function PlanList(props: {
  readonly place: ReturnType<typeof useOpenedPlan>
  readonly children?: ReactNode
}) {
  const { place } = props
  const { plans } = usePlatform()
  const status = useObservableValue(plans.library)
  const { listed, error, reload } = usePlanLibrary()
  const sections = useMemo(() => (listed ? groupPlansByPhase(listed) : []), [listed])
  const count = listed?.plans.length ?? 0
  return (
    <Screen
      titleId="plans-title"
      title="Plans"
      lead={<span role="status">{count > 0 && countNoun(count, 'plan', 'plans', formatCount)}</span>}
    >
      <CatalogDownloadNotice status={status} noun="training plans" seen={appSettings.plansImportSeen} />
      {props.children}
      <FailedNotice failure={listFailure} error={error} onRetry={reload} />
      {place.error && (
        <Notice tone="error" title={openFailure} onDismiss={place.dismissError}>
          {stripFailurePrefix(place.error, openFailure)}
        </Notice>
      )}
      {!listed && !error && <LoadingLine>Loading training plans…</LoadingLine>}
      {listed && count === 0 && !error && (
        <EmptyState title="No training plans yet">
          {status.state === 'importing'
            ? 'Your training plans are on their way. They show up here when the download finishes.'
            : 'They arrive when your account first syncs.'}
        </EmptyState>
      )}
      {sections.map(({ phase, title, description, categories }) => (
        <section key={phase} className={styles.phase} aria-labelledby={`plans-${phase}`}>
          <header>
            <h2 id={`plans-${phase}`}>{title}</h2>
            {description && <p>{description}</p>}
          </header>
          {categories.map((group) => (
            <Category key={group.key} group={group} onOpen={place.open} />
          ))}
        </section>
      ))}
    </Screen>
  )
}

function Category(props: {
  readonly group: PlanGroup
  readonly onOpen: ReturnType<typeof useOpenedPlan>['open']
}) {
  const { title, description, plans } = props.group
  // one scale for all, so that their bars compare
  const scaleLoad = Math.max(0, ...plans.flatMap(({ weekLoad }) => weekLoad))
  return (
    <section className={styles.category} aria-label={title}>
      <header>
        <h3>{title}</h3>
        {description && <p>{description}</p>}
      </header>
      <ul>
        {plans.map((plan) => (
          <li key={plan.id}>
            <PlanCard plan={plan} scaleLoad={scaleLoad} onOpen={({ id }) => props.onOpen(id)} />
          </li>
        ))}
      </ul>
    </section>
  )
}
