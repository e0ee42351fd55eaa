import type { ImportSiteId } from '#core/contract/records/session-state.ts'
import { IntegrationCard } from '../cards/IntegrationCard.tsx'
import { siteMarks } from './LocalImportCard.tsx'

const sites = [
  { site: 'trainerroad', name: 'TrainerRoad' },
  { site: 'zwift', name: 'Zwift' },
] as const

/** Where the page can't sign in to other sites: says where that is possible. */
export function ElsewhereCards({ only }: { readonly only?: ImportSiteId | undefined }) {
  return sites
    .filter(({ site }) => only === undefined || site === only)
    .map(({ site, name }) => (
      <IntegrationCard
        key={site}
        id={`elsewhere-${site}`}
        name={name}
        mark={siteMarks[site]}
        brand={site}
        summary={`Open Ormelo on your Mac to import your ${name} rides.`}
      />
    ))
}
