import { countNoun } from '#core/words/numbers.ts'
import { LinkButton } from '../../../kit/LinkButton.tsx'
import { useWay } from '../../way/way.ts'

export function MoreChangesLink({ count }: { readonly count: number }) {
  const openWeek = useWay().to({ screen: 'week' })
  if (count < 1 || !openWeek) return null
  return (
    <LinkButton data-track="more-changes" onClick={openWeek}>
      See {countNoun(count, 'more change', 'more changes')} this week
    </LinkButton>
  )
}
