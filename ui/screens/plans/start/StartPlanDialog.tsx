import { useState } from 'react'
import type { PlanSchedule } from '#core/contract/records/calendar-records.ts'
import type { Plan } from '#core/contract/records/plan-records.ts'
import { planDaysPerWeek } from '#core/training/goals/plan-slots.ts'
import { countNoun } from '#core/words/numbers.ts'
import { joinFacts } from '#core/words/phrases.ts'
import { planTitleWithPhase } from '#core/words/plan-names.ts'
import { volumeLabels, weeksCountText } from '#core/words/plans.ts'
import { Dialog } from '../../../kit/dialog/Dialog.tsx'
import { useObservableValue } from '../../../kit/hooks/use-observable-value.ts'
import { usePlatform } from '../../../parts/services/use-platform.tsx'
import { dayCountWords } from './PlanWeekdayPicker.tsx'
import { StartPlanForm } from './StartPlanForm.tsx'

interface StartPlanDialogProps {
  readonly plan: Plan
  readonly onClose: () => void
  readonly onStarted: (schedule: PlanSchedule) => void
}

export function StartPlanDialog({ plan, onClose, onStarted }: StartPlanDialogProps) {
  const [isBusy, setBusy] = useState(false)
  const { main } = useObservableValue(usePlatform().goals.year)
  const event = main?.kind === 'event' ? main.date : undefined
  return (
    <Dialog
      size="detail"
      anchor="top"
      title={`Start ${planTitleWithPhase(plan.name, plan.phase)}`}
      trackAs="start-plan"
      trackData={{ planId: plan.id }}
      description={planFacts(plan)}
      closeButton={false}
      dismissible={!isBusy}
      onClose={onClose}
    >
      <StartPlanForm plan={plan} event={event} onCancel={onClose} onStarted={onStarted} onBusy={setBusy} />
    </Dialog>
  )
}

function planFacts(plan: Plan): string {
  const days = planDaysPerWeek(plan.weeks)
  return joinFacts(
    plan.volume && volumeLabels[plan.volume],
    weeksCountText(plan),
    plan.discipline === 'triathlon'
      ? `training on up to ${dayCountWords(days)} a week`
      : `${countNoun(days, 'ride', 'rides')} a week`,
  )
}
