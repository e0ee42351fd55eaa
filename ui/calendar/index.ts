export { AddRideDialog } from './AddRideDialog.tsx'
export { MoveRideDialog } from './MoveRideDialog.tsx'
