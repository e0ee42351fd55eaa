import type { PlanSummary } from '#core/contract/records/plan-records.ts'
import { Chip } from '../../../kit/Chip.tsx'

/** What sets a plan apart from most others. */
export function PlanChips({
  plan,
}: {
  readonly plan: Pick<PlanSummary, 'discipline' | 'isPolarized' | 'isMasters'>
}) {
  return (
    <>
      {plan.discipline === 'triathlon' && <Chip tone="solid">Triathlon</Chip>}
      {plan.isPolarized && <Chip tone="muted">Polarized</Chip>}
      {plan.isMasters && <Chip tone="muted">Masters</Chip>}
    </>
  )
}
