import { useCallback, useState } from 'react'

const columnPitch = 268
const columnGap = 12
const rowGap = 4

interface ListRoom {
  readonly width: number
  /** From the list's top to the bottom of the window, before anything is scrolled. */
  readonly height: number
  readonly rowHeight: number
}

/** A list that fills the room below it column by column, and all columns alike when there is not enough. */
export function useListRows(count: number) {
  const [room, setRoom] = useState<ListRoom>()
  const measure = useCallback((list: HTMLElement | null) => {
    if (!list) return
    const read = () => {
      const screen = list.closest('main')
      const top = list.getBoundingClientRect().top - (screen?.getBoundingClientRect().top ?? 0)
      const rowHeight = list.firstElementChild?.clientHeight ?? 0
      setRoom({ width: list.clientWidth, height: innerHeight - top, rowHeight })
    }
    read()
    const observer = new ResizeObserver(read)
    observer.observe(list)
    addEventListener('resize', read)
    return () => {
      observer.disconnect()
      removeEventListener('resize', read)
    }
  }, [])
  return { measure, rows: room ? rowsOf(count, room) : count }
}

function rowsOf(count: number, { width, height, rowHeight }: ListRoom): number {
  if (count === 0 || width === 0 || rowHeight === 0) return Math.max(1, count)
  const columns = Math.max(1, Math.floor((width + columnGap) / columnPitch))
  const fitting = Math.max(1, Math.floor((height + rowGap) / (rowHeight + rowGap)))
  if (count <= fitting) return count
  return count <= fitting * columns ? fitting : Math.ceil(count / columns)
}
