export { RideHost } from './RideHost.tsx'
