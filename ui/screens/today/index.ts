export { TodayScreen } from './TodayScreen.tsx'
export { readHomeAhead } from './use-home.ts'
