import { type RefObject, useLayoutEffect, useRef } from 'react'

/** Moves what floats over a card sideways, by as much as it would stick out of it. */
export function useKeptInside<E extends HTMLElement>(): RefObject<E | null> {
  const floating = useRef<E>(null)
  useLayoutEffect(() => {
    const element = floating.current
    const card = element?.closest('[data-chart]')
    if (!element || !card) return
    element.style.translate = ''
    const { left, right } = element.getBoundingClientRect()
    const outer = card.getBoundingClientRect()
    const { paddingLeft, paddingRight } = getComputedStyle(card)
    const over = Math.max(0, right - outer.right + Number.parseFloat(paddingRight))
    const under = Math.max(0, outer.left + Number.parseFloat(paddingLeft) - left)
    if (over || under) element.style.translate = `${under || -over}px`
  })
  return floating
}
