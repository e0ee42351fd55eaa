import type { SiteOffer } from '#core/training/site-offer.ts'

const appNames: Readonly<Partial<Record<SiteOffer['source'], string>>> = {
  trainerroad: 'TrainerRoad',
  zwift: 'Zwift',
  wahoo: 'Wahoo',
}

export function siteAppName(source: SiteOffer['source']): string {
  return appNames[source] ?? 'Your other app'
}
