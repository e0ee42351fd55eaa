export { NightsPages } from './NightsPages.tsx'
export { LastNight, type LastNightProps } from './today/LastNight.tsx'
