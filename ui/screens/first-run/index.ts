export { FirstRunScreen } from './FirstRunScreen.tsx'
export { TrainerSetupDialog } from './trainer/TrainerSetupDialog.tsx'
