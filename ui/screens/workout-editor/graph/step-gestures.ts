import type { Cancel, Scheduler } from '#core/base/scheduler.ts'
import { moveSteps } from '#core/workouts/editing/draft-structure.ts'
import { insertCopiesLocked, type LockedSeconds } from '#core/workouts/editing/locked-length.ts'
import type { WorkoutDraft } from '#core/workouts/editing/workout-draft.ts'
import type { SelectMode } from '../editor-state.ts'
import { type DragBase, type DragChange, dragLength, dragRampEnd, dragTarget } from './drag-changes.ts'
import { dropBoundaryAt, hitTestStep, type StepHit, type StepLayout } from './step-layout.ts'

export interface GestureHandlers {
  select(index: number, mode: SelectMode): void
  selectMany(indices: readonly number[]): void
  clearSelection(): void
  preview(draft: WorkoutDraft, selection: readonly number[]): void
  endGesture(outcome: 'commit' | 'cancel'): void
}

/** What a gesture works on, read anew at every event. */
export interface GestureSubject {
  readonly draft: WorkoutDraft
  readonly selection: readonly number[]
  readonly layout: StepLayout
  readonly ftpWatts: number
  /** How wide the edges are that can be taken hold of. */
  readonly reach: number
  readonly locked: LockedSeconds
  readonly handlers: GestureHandlers
}

export interface Rect {
  readonly x: number
  readonly y: number
  readonly width: number
  readonly height: number
}

/** What is drawn of a gesture while it runs. */
export interface GestureView {
  readonly kind: 'marquee' | 'target' | 'end' | 'length' | 'move' | 'copy'
  readonly readout: string
  readonly limit?: string
  readonly x: number
  readonly y: number
  /** All geometry of the gesture is that of its press. */
  readonly frozen: StepLayout
  readonly rect?: Rect
  /** Moves the drawing, so that a left side stays under the pointer. */
  readonly offsetX?: number
  readonly boundary?: number
  /** A move that came to rest shows its result. Until then it has ghosts where the steps would go. */
  readonly settled?: boolean
  readonly ghosts?: readonly Rect[]
  /** How far the ghosts have been carried. */
  readonly carriedX?: number
  readonly lifted?: readonly number[]
}

/** A pointer event, placed in the drawing. */
interface PointerPress {
  readonly pointerId: number
  readonly x: number
  readonly y: number
  readonly shift: boolean
  readonly alt: boolean
  /** Command or Control. */
  readonly command: boolean
}
type PointerPlace = Pick<PointerPress, 'pointerId' | 'x' | 'y'>

interface Press extends PointerPress {
  readonly hit: StepHit | undefined
  readonly working: readonly number[]
  base: WorkoutDraft
  layout: StepLayout
  kind?: GestureView['kind']
  ghosts?: readonly Rect[]
}

const dragThreshold = 4
const restThreshold = 2
const settleMs = 1000

/** Turns what the pointer does on the graph into selections, previews and edits. */
export function createStepGestures(options: {
  readonly subject: () => GestureSubject
  readonly show: (view: GestureView | undefined) => void
  readonly scheduler: Scheduler
}) {
  const { subject, show, scheduler } = options
  let press: Press | undefined
  let carried: { readonly x: number; readonly y: number; readonly boundary: number } | undefined
  let isSettled = false
  let stopSettling: Cancel | undefined

  const end = (outcome: 'commit' | 'cancel') => {
    stopSettling?.()
    const wasDragging = press?.kind !== undefined
    press = undefined
    carried = undefined
    isSettled = false
    if (!wasDragging) return
    show(undefined)
    subject().handlers.endGesture(outcome)
  }

  const baseOf = ({ base, working, hit }: Press): DragBase => ({
    draft: base,
    selection: working,
    index: hit?.index ?? 0,
  })

  const change = (from: Press, dx: number, dy: number): DragChange | undefined => {
    const { ftpWatts, locked } = subject()
    const { pxPerPct, pxPerSecond } = from.layout
    const zone = from.hit?.zone
    if (from.kind === 'target') return dragTarget(baseOf(from), -dy / pxPerPct, ftpWatts)
    if (from.kind === 'end') {
      return dragRampEnd(baseOf(from), zone === 'topLeft' ? 'from' : 'to', -dy / pxPerPct, ftpWatts)
    }
    if (from.kind !== 'length') return undefined
    const side = zone === 'left' ? 'left' : 'right'
    return dragLength(baseOf(from), side, (side === 'left' ? -dx : dx) / pxPerSecond, locked)
  }

  const dropAt = ({ kind, base, working }: Press, boundary: number) => {
    const { locked, handlers } = subject()
    if (kind === 'move') {
      const { draft, moved } = moveSteps(base, working, boundary)
      handlers.preview(draft, moved)
      return
    }
    const { draft, inserted } = insertCopiesLocked(base, working, boundary, locked)
    handlers.preview(draft, inserted.length > 0 ? inserted : working)
  }

  const carry = (from: Press, { x, y }: PointerPlace) => {
    const isAtRest = carried && Math.max(Math.abs(x - carried.x), Math.abs(y - carried.y)) < restThreshold
    if (!isAtRest) {
      stopSettling?.()
      if (isSettled) subject().handlers.preview(from.base, from.working)
      isSettled = false
      const boundary = dropBoundaryAt(from.layout, x)
      carried = { x, y, boundary }
      stopSettling = scheduler.after(settleMs, () => {
        isSettled = true
        dropAt(from, boundary)
        show({ ...shown(from, { x, y }), boundary, settled: true })
      })
    }
    const boundary = carried?.boundary ?? 0
    if (isSettled) {
      show({ ...shown(from, { x, y }), boundary, settled: true })
      return
    }
    show({
      ...shown(from, { x, y }),
      boundary,
      ghosts: from.ghosts ?? [],
      carriedX: x - from.x,
      ...(from.kind === 'move' ? { lifted: from.working } : {}),
    })
  }

  const drag = (from: Press, place: PointerPlace) => {
    const { handlers } = subject()
    const { x, y } = place
    if (from.kind === 'marquee') {
      const rect = rectBetween(from, place)
      handlers.selectMany([...new Set([...from.working, ...boxesIn(from.layout, rect)])])
      show({ ...shown(from, { x, y }), rect })
    } else if (from.kind === 'move' || from.kind === 'copy') {
      carry(from, place)
    } else {
      const changed = change(from, x - from.x, y - from.y)
      if (!changed) return
      const { draft, readout, limit, offsetSeconds } = changed
      handlers.preview(draft, from.working)
      show({
        ...shown(from, { x, y }),
        readout,
        ...(limit ? { limit } : {}),
        ...(offsetSeconds === undefined ? {} : { offsetX: offsetSeconds * from.layout.pxPerSecond }),
      })
    }
  }

  return {
    /** Whether a press has begun and not ended. */
    isPressed: () => press !== undefined,
    isDragging: () => press?.kind !== undefined,

    down(event: PointerPress): void {
      if (press) return
      const { draft, selection, layout, reach, handlers } = subject()
      const { shift, command } = event
      const hit = hitTestStep(layout, event.x, event.y, reach, selection)
      if (!hit && !shift && !command) handlers.clearSelection()
      let working = hit || shift || command ? selection : []
      if (hit && !selection.includes(hit.index) && !shift && !command) {
        handlers.select(hit.index, 'one')
        working = [hit.index]
      }
      press = { ...event, hit, base: draft, working, layout }
    },

    move(place: PointerPlace): void {
      if (press?.pointerId !== place.pointerId) return
      if (!press.kind) {
        if (Math.max(Math.abs(place.x - press.x), Math.abs(place.y - press.y)) < dragThreshold) return
        const kind = kindOf(press)
        if (!kind) return
        // the press took the focus from a field, whose text has changed the steps since
        const { draft, layout } = subject()
        press.base = draft
        press.layout = layout
        press.kind = kind
        press.ghosts = ghostsOf(press)
      }
      drag(press, place)
    },

    up(place: PointerPlace): void {
      if (press?.pointerId !== place.pointerId) return
      const { kind, hit, shift, command } = press
      if (!kind) {
        const { selection, handlers } = subject()
        const mode = shift ? 'range' : command ? 'toggle' : 'one'
        const isOnlySelected = selection.length === 1 && selection[0] === hit?.index
        if (hit && !(mode === 'one' && isOnlySelected)) handlers.select(hit.index, mode)
        end('cancel')
        return
      }
      if ((kind === 'move' || kind === 'copy') && !isSettled) {
        dropAt(press, dropBoundaryAt(press.layout, place.x))
      }
      end(kind === 'marquee' ? 'cancel' : 'commit')
    },

    cancel: () => end('cancel'),
  }
}

function kindOf({ hit, shift, command, alt }: Press): GestureView['kind'] | undefined {
  if (!hit) return 'marquee'
  if (shift || command) return undefined
  switch (hit.zone) {
    case 'top':
      return 'target'
    case 'topLeft':
    case 'topRight':
      return 'end'
    case 'left':
    case 'right':
      return 'length'
    case 'body':
      return alt ? 'copy' : 'move'
  }
}

function shown({ kind, layout }: Press, place: { readonly x: number; readonly y: number }): GestureView {
  const isCarrying = kind === 'move' || kind === 'copy'
  return { kind: kind ?? 'marquee', readout: isCarrying ? 'Drop here' : '', ...place, frozen: layout }
}

function rectBetween(a: PointerPlace, b: PointerPlace): Rect {
  return {
    x: Math.min(a.x, b.x),
    y: Math.min(a.y, b.y),
    width: Math.abs(a.x - b.x),
    height: Math.abs(a.y - b.y),
  }
}

function boxesIn({ boxes }: StepLayout, { x, y, width, height }: Rect): readonly number[] {
  return boxes
    .filter((box) => {
      const overlaps = box.x < x + width && box.x + box.width > x
      return overlaps && Math.min(box.top, box.bottom - 1) < y + height && y < box.bottom
    })
    .map(({ index }) => index)
}

const leastGhostHeight = 4

/** The carried steps side by side, from where the first one stands. */
function ghostsOf({ layout, working }: Press): readonly Rect[] {
  let x = layout.boxes[working[0] ?? 0]?.x ?? 0
  return working.flatMap((index) => {
    const box = layout.boxes[index]
    if (!box) return []
    const y = Math.min(box.top, box.bottom - leastGhostHeight)
    const ghost = { x, y, width: Math.max(1, box.width), height: box.bottom - y }
    x += box.width
    return [ghost]
  })
}
