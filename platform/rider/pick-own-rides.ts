import type { PageServices } from '../services-record.ts'

/** The rider makes do without a goal and a plan. */
export async function pickOwnRides({
  goals,
  onboarding,
}: Pick<PageServices, 'goals' | 'onboarding'>): Promise<void> {
  const { main } = goals.year.get()
  if (main) await goals.end(main.id, 'rider_changed')
  await onboarding.pickOwnRides()
}
