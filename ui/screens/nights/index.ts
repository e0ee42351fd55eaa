export { NightsPages } from './NightsPages.tsx'
