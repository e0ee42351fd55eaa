export { ProblemReportDialog } from './problem-report/ProblemReportDialog.tsx'
export { ReportProblemButton } from './problem-report/ReportProblemButton.tsx'
export { SettingsDialog } from './SettingsDialog.tsx'
export { SettingsScreen } from './SettingsScreen.tsx'
