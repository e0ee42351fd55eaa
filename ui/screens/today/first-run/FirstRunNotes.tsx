import { FirstRideFeelCard } from './FirstRideFeelCard.tsx'
import { StartingPointNote } from './StartingPointNote.tsx'
import { useFirstRideFeel } from './use-first-ride-feel.ts'

/** What a first ride that felt hard left open. */
export function FirstRunNotes({ onAsking }: { readonly onAsking: (isAsking: boolean) => void }) {
  const { change, waiting } = useFirstRideFeel()
  return (
    <>
      {change && <StartingPointNote change={change} />}
      {waiting && <FirstRideFeelCard waiting={waiting} onAsking={onAsking} />}
    </>
  )
}
