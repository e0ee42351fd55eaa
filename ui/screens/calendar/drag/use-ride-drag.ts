import { type PointerEvent, type RefObject, useRef, useState } from 'react'
import type { Day } from '#core/base/days.ts'
import { swallowNextClick, trackPointerDrag } from './track-pointer-drag.ts'

interface RideDrag<Item> {
  /** What is dragged, once the pointer has moved. */
  readonly dragged: DraggedItem<Item> | undefined
  /** The day that would take it. */
  readonly target: Day | undefined
  /** Of the copy that follows the pointer. */
  readonly ghost: RefObject<HTMLDivElement | null>
  start(event: PointerEvent<HTMLElement>, item: Item, from: Day): void
}

export interface DraggedItem<Item> {
  readonly item: Item
  readonly width: number
  readonly at: GhostPlace
}

interface GhostPlace {
  readonly x: number
  readonly y: number
}

/** A press that wanders less than this still is a click. */
const startsAfterPx = 4

/** Carries a planned ride to another day. The copy is moved without drawing the calendar again. */
export function useRideDrag<Item>(options: {
  readonly accepts: (day: Day) => boolean
  readonly onDrop: (item: Item, day: Day) => void
}): RideDrag<Item> {
  const { accepts, onDrop } = options
  const [dragged, setDragged] = useState<DraggedItem<Item>>()
  const [target, setTarget] = useState<Day>()
  const ghost = useRef<HTMLDivElement>(null)

  function start(event: PointerEvent<HTMLElement>, item: Item, from: Day): void {
    if (event.pointerType === 'touch' || event.button !== 0) return
    const { left, top, width } = event.currentTarget.getBoundingClientRect()
    const pressed = { x: event.clientX, y: event.clientY }
    const grasped = { x: pressed.x - left, y: pressed.y - top }
    let isDragging = false
    let over: Day | undefined
    const show = () => setTarget(over !== undefined && over !== from && accepts(over) ? over : undefined)
    trackPointerDrag({
      onMove(x, y) {
        const at = { x: x - grasped.x, y: y - grasped.y }
        if (isDragging) {
          if (ghost.current) ghost.current.style.transform = ghostTransform(at)
        } else if (Math.hypot(x - pressed.x, y - pressed.y) >= startsAfterPx) {
          isDragging = true
          setDragged({ item, width, at })
          show()
        }
      },
      onDay(day) {
        over = day
        if (isDragging) show()
      },
      onEnd(isCancelled) {
        if (!isDragging) return
        setDragged(undefined)
        setTarget(undefined)
        if (isCancelled) return
        swallowNextClick()
        if (over !== undefined && over !== from && accepts(over)) onDrop(item, over)
      },
    })
  }

  return { dragged, target, ghost, start }
}

export function ghostTransform({ x, y }: GhostPlace): string {
  return `translate(${x}px, ${y}px)`
}
