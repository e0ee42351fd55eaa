import { AppNote } from '../../theme/AppNote.tsx'
import { NoteStatus } from '../answers/NoteStatus.tsx'

/** One sentence about the plan. */
export function PlanNoteCard({ words }: { readonly words: string }) {
  return (
    <AppNote when="Today" label="Ormelo’s note about your plan" card>
      <NoteStatus ticked={false}>{words}</NoteStatus>
    </AppNote>
  )
}
