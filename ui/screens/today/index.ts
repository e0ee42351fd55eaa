export { TodayScreen } from './TodayScreen.tsx'
export { readHomeEarly } from './use-home.ts'
