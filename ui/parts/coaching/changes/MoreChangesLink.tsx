import { countNoun } from '#core/words/numbers.ts'
import { LinkButton } from '../../../kit/LinkButton.tsx'

export interface MoreChangesLinkProps {
  readonly count: number
  readonly onOpen: () => void
}

export function MoreChangesLink({ count, onOpen }: MoreChangesLinkProps) {
  if (count < 1) return null
  return (
    <LinkButton data-track="more-changes" onClick={onOpen}>
      See {countNoun(count, 'more change', 'more changes')} this week
    </LinkButton>
  )
}
