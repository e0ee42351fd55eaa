import type { Plan } from '#core/contract/records/plan-records.ts'
import { usePlatform } from '../../../parts/services/use-platform.tsx'
import { useOpenedDetail } from '../../../parts/way/use-opened-detail.ts'

export const openFailure = 'Couldn’t open the plan'

/** Shows a plan in the library's place. */
export function useOpenedPlan() {
  const { plans } = usePlatform()
  const focus = (selector: string) =>
    document.querySelector<HTMLElement>(selector)?.focus({ preventScroll: true })
  return useOpenedDetail<Plan>({
    idIn: (place) => (place.screen === 'plans' ? place.planId : undefined),
    placeWith: (_, planId) => ({ screen: 'plans', ...(planId ? { planId } : {}) }),
    specOf: () => ({ operation: 'getPlan', failure: openFailure }),
    async read(id) {
      const plan = await plans.get(id)
      if (plan) return plan
      throw new Error('It is no longer in the library.')
    },
    onOpened: () => focus('[data-plan-detail] h1'),
    onClosed: (id) => focus(`[data-track="plan"][data-track-id="${id}"]`),
  })
}
