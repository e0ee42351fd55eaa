export { YouScreen } from './YouScreen.tsx'
