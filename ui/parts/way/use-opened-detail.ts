import { useRef, useState } from 'react'
import type { EntityId } from '#core/base/ids.ts'
import { useMountEffect } from '../../kit/hooks/use-mount-effect.ts'
import type { OperationSpec } from '../../kit/operations/run-operation.ts'
import { useOperations } from '../../kit/operations/use-operations.ts'
import { closeRestoringScroll, openKeepingScroll } from '../../kit/scroll-position.ts'
import type { Route } from './routes.ts'
import { useWaysWithin } from './use-ways-within.ts'
import { useWay } from './way.ts'

interface DetailSource<Detail> {
  /** The one that an address names. */
  idIn(place: Route): EntityId | undefined
  placeWith(place: Route, id: EntityId | undefined): Route
  read(id: EntityId): Promise<Detail>
  specOf(id: EntityId): Pick<OperationSpec, 'operation' | 'failure' | 'rideId'>
  /** They say where the rider goes on. */
  onOpened(id: EntityId): void
  onClosed(id: EntityId): void
}

/**
 * Shows one of a list in the list's place, and gives the list back where the rider had left it. The address names what
 * is shown, so that the window's way back leads out of it.
 */
export function useOpenedDetail<Detail>(source: DetailSource<Detail>) {
  const way = useWay()
  const { run, errorOf, dismiss } = useOperations()
  const [opened, setOpened] = useState<{ readonly id: EntityId; readonly detail: Detail }>()
  const [isArriving, setArriving] = useState(() => source.idIn(way.route.get()) !== undefined)
  const frame = useRef<HTMLDivElement>(null)
  const asked = useRef<EntityId>(undefined)

  const leave = () => way.leave(source.placeWith(way.route.get(), undefined))

  async function open(id: EntityId, read = source.read): Promise<void> {
    // pressed twice
    if (asked.current === id) return
    asked.current = id
    const stale = () => asked.current !== id
    const result = await run({ ...source.specOf(id), key: 'open', stale }, () => read(id))
    if (stale()) return
    asked.current = undefined
    setArriving(false)
    const named = source.idIn(way.route.get())
    if (!result.ok) {
      if (named === id) leave()
      return
    }
    openKeepingScroll(frame.current, () => setOpened({ id, detail: result.value }))
    source.onOpened(id)
    if (named === id) return
    const place = source.placeWith(way.route.get(), id)
    // another one that the address names was still being read
    if (named) way.note(place)
    else way.enter(place)
  }

  const close = () => {
    closeRestoringScroll(frame.current, () => setOpened(undefined))
    if (opened) source.onClosed(opened.id)
  }

  useWaysWithin((place) => {
    const id = source.idIn(place)
    asked.current = undefined
    setArriving(false)
    if (id === opened?.id) return
    if (id) void open(id)
    else close()
  })

  useMountEffect(() => {
    const first = source.idIn(way.route.get())
    if (first) void open(first)
    return () => {
      asked.current = undefined
    }
  })

  return {
    /** Around the list and the detail. */
    frame,
    opened: opened?.detail,
    /** The first one is on its way, which the rider came for. */
    isArriving,
    error: errorOf('open'),
    open,
    close() {
      close()
      leave()
    },
    dismissError: () => dismiss('open'),
  }
}
