import { NoteStatus } from '../answers/NoteStatus.tsx'

/** After a rider chose to pick their own rides. */
export function NoMoreAskingNote() {
  return <NoteStatus>Ormelo won’t ask about a goal or a plan again. You can change that any time.</NoteStatus>
}
