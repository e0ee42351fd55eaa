import { flushSync } from 'react-dom'

/** The nearest element around that scrolls up and down. */
export function scrollParentOf(element: Element | null): Element | undefined {
  for (let parent = element?.parentElement; parent; parent = parent.parentElement) {
    if (['auto', 'scroll'].includes(getComputedStyle(parent).overflowY)) return parent
  }
  return undefined
}

const positions = new WeakMap<Element, number>()

/** Shows a detail in place of a list, from its top. */
export function openKeepingScroll(element: Element | null, change: () => void): void {
  const scroller = scrollParentOf(element)
  if (scroller) positions.set(scroller, scroller.scrollTop)
  flushSync(change)
  scroller?.scrollTo({ top: 0, behavior: 'instant' })
}

/** Shows the list again where the rider had left it. */
export function closeRestoringScroll(element: Element | null, change: () => void): void {
  const scroller = scrollParentOf(element)
  flushSync(change)
  if (scroller) scroller.scrollTo({ top: positions.get(scroller) ?? 0, behavior: 'instant' })
}
