import { SiteError } from './site-access.ts'
import type { SiteSource } from './site-source.ts'
import { signInHosts } from './trainer-road.ts'

const notBuilt = () => new SiteError('Zwift import is not built yet', 'changed')

/** Listed, so that riders see that it is on its way. */
export const zwift: SiteSource = {
  id: 'zwift',
  name: 'Zwift',
  ready: false,
  autoByDefault: false,
  startUrl: 'https://www.zwift.com/feed',
  hosts: ['www.zwift.com', 'zwift.com', 'secure.zwift.com', ...signInHosts],
  apiHosts: ['us-or-rly101.zwift.com'],
  rider: () => Promise.reject(notBuilt()),
  list() {
    throw notBuilt()
  },
  download: () => Promise.reject(notBuilt()),
}
