import { countNoun } from '#core/words/numbers.ts'
import { LinkButton } from '../../../kit/LinkButton.tsx'
import { useWay } from '../../way/way.ts'
import styles from './Changes.module.css'

export function MoreChangesLink({ count }: { readonly count: number }) {
  const openWeek = useWay().to({ screen: 'week' })
  if (count < 1 || !openWeek) return null
  return (
    <LinkButton className={styles.more} data-track="more-changes" onClick={openWeek}>
      See {countNoun(count, 'more change', 'more changes')} this week
    </LinkButton>
  )
}
