import type { KeyboardEvent } from 'react'

/**
 * The keys of a radio group: arrows, Home and End move through the choices that can be picked, around the
 * ends. Answers which of them the key led to; nothing for other keys.
 */
export function moveThroughRadios(event: KeyboardEvent<HTMLElement>): number | undefined {
  const focused = event.target instanceof Element ? event.target.closest<HTMLElement>('[role="radio"]') : null
  if (!focused) return undefined
  const open = '[role="radio"]:not([aria-disabled="true"])'
  const radios = [...event.currentTarget.querySelectorAll<HTMLElement>(open)]
  const present = Math.max(0, radios.indexOf(focused))
  const next = {
    ArrowRight: present + 1,
    ArrowDown: present + 1,
    ArrowLeft: present - 1,
    ArrowUp: present - 1,
    Home: 0,
    End: radios.length - 1,
  }[event.key]
  if (next === undefined || radios.length === 0) return undefined
  event.preventDefault()
  const reached = (next + radios.length) % radios.length
  radios[reached]!.focus()
  return reached
}
