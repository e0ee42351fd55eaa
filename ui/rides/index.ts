export { FeltAfterRide } from './felt/FeltAfterRide.tsx'
export { RidesScreen } from './history/RidesScreen.tsx'
export { RideTestResult } from './results/RideTestResult.tsx'
