export { WorkoutsScreen } from './WorkoutsScreen.tsx'
