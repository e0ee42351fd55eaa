import type { KeyboardEvent } from 'react'

/** The arrows move through a group of radio rows and pick nothing: a pick changes a device at once. */
export function radioGroupKeys(event: KeyboardEvent<HTMLElement>): void {
  const rows = [...event.currentTarget.querySelectorAll<HTMLElement>('[role="radio"]')]
  const focused = rows.findIndex((row) => row.matches(':focus'))
  if (focused < 0) return
  const next = nextRow(event.key, focused, rows.length)
  if (next === undefined) return
  event.preventDefault()
  rows[next]?.focus()
}

function nextRow(key: string, focused: number, count: number): number | undefined {
  switch (key) {
    case 'Home':
      return 0
    case 'End':
      return count - 1
    case 'ArrowDown':
      return (focused + 1) % count
    case 'ArrowUp':
      return (focused - 1 + count) % count
  }
}
