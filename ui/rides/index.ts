export { RidesScreen } from './history/RidesScreen.tsx'
