export { PlansScreen } from './PlansScreen.tsx'
export { PlanWeekdayPicker } from './start/PlanWeekdayPicker.tsx'
