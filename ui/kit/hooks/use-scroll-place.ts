import { type RefCallback, useCallback, useState } from 'react'
import { scrollParentOf } from '../scroll-position.ts'

interface ScrollPlace {
  /** Nothing before the element is drawn. */
  readonly scroller: Element | null
  /** How far down in it the element begins. */
  readonly top: number
}

/** A reference to attach, and where the element stands in what scrolls it. */
export function useScrollPlace<E extends Element>(): readonly [RefCallback<E>, ScrollPlace] {
  const [place, setPlace] = useState<ScrollPlace>({ scroller: null, top: 0 })
  const attach = useCallback((element: E | null) => {
    const scroller = scrollParentOf(element)
    if (!element || !scroller) return
    const measure = () => {
      const top = Math.round(
        element.getBoundingClientRect().top - scroller.getBoundingClientRect().top + scroller.scrollTop,
      )
      setPlace((known) => (known.scroller === scroller && known.top === top ? known : { scroller, top }))
    }
    measure()
    // what stands above can only move it by changing the height that all have together
    const observer = new ResizeObserver(measure)
    observer.observe(element.parentElement!)
    return () => observer.disconnect()
  }, [])
  return [attach, place]
}
