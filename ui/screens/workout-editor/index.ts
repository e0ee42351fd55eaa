export { CustomizeScreen } from './CustomizeScreen.tsx'
