import { useEffect, useRef } from 'react'
import { Button } from '../Button.tsx'
import { Notice } from '../Notice.tsx'
import styles from './MoreItems.module.css'

/** A list as far as it is loaded, a page at a time. */
export interface PagedList {
  readonly listed?:
    | { readonly items: readonly unknown[]; readonly total: number; readonly end: number }
    | undefined
  readonly isLoadingMore: boolean
  readonly moreError?: string | undefined
  loadMore(): void
  dismissMoreError(): void
}

/** Stands right under a list and makes it longer. The rider goes on with the first new one. */
export function MoreItems({ list, label }: { readonly list: PagedList; readonly label: string }) {
  const { listed } = list
  const count = listed?.items.length ?? 0
  const foot = useRef<HTMLDivElement>(null)
  const goesOnAt = useRef<number>(undefined)
  useEffect(() => {
    const index = goesOnAt.current
    if (index === undefined || count <= index) return
    goesOnAt.current = undefined
    const items = foot.current?.previousElementSibling
    // a long list draws only what is in view, and says which one each of them is
    const next = items?.querySelector(`[aria-posinset="${index + 1}"]`) ?? items?.children[index]
    const button = next?.querySelector('button')
    button?.focus({ preventScroll: true })
    // by mouse, the rider looks at the right place already
    if (button?.matches(':focus-visible')) next?.scrollIntoView({ block: 'nearest' })
  }, [count])
  if (!listed) return null
  return (
    <div ref={foot} className={styles.foot}>
      {list.moreError && (
        <Notice tone="error" onDismiss={list.dismissMoreError}>
          {list.moreError}
        </Notice>
      )}
      {listed.end < listed.total && (
        <Button
          className={styles.button}
          loading={list.isLoadingMore}
          onClick={() => {
            goesOnAt.current = count
            list.loadMore()
          }}
        >
          {label}
        </Button>
      )}
    </div>
  )
}
