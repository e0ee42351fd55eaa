export { PlanWeekdayPicker, type PlanWeekdayPickerProps } from './PlanWeekdayPicker.tsx'
