export { PlanWeekRow } from './library/PlanWeekRow.tsx'
export { PlansScreen } from './PlansScreen.tsx'
export { PlanWeekdayPicker } from './start/PlanWeekdayPicker.tsx'
