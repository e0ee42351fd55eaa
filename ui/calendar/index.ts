export { AddRideDialog } from './AddRideDialog.tsx'
export { MoveRideDialog } from './MoveRideDialog.tsx'
export { WeekNoteCard } from './sheets/proposals/WeekNoteCard.tsx'
export { WeekProposalCard } from './sheets/proposals/WeekProposalCard.tsx'
