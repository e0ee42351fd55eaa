import type { KeptRides } from '#platform/schedule/shorten-plan-rides.ts'
import { Button } from '../../../kit/Button.tsx'
import { Notice } from '../../../kit/Notice.tsx'

/** After a start that was to shorten the rides and left some of them as they are. */
export function KeptRidesNotice({ kept, onDone }: { readonly kept: KeptRides; readonly onDone: () => void }) {
  return (
    <Notice
      tone="warning"
      title="Your plan is on the calendar"
      action={
        <Button autoFocus onClick={onDone}>
          Done
        </Button>
      }
    >
      {keptAsWrittenText(kept)}
    </Notice>
  )
}

function keptAsWrittenText(kept: KeptRides): string {
  if (kept === 'all') return 'The rides stay as written.'
  return kept === 1
    ? '1 ride had no shorter version that fits, so it stays as written.'
    : `${kept} rides had no shorter version that fits, so they stay as written.`
}
