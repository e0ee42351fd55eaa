import type { UsageData } from '../../kit/usage/recording.ts'
import { trackName } from './track-name.ts'

export interface PageAction {
  readonly kind: 'action'
  readonly name: string
  readonly area?: string
  readonly data: UsageData
}

const tracked = [
  '[data-track]',
  'button',
  'a[href]',
  'summary',
  'input[type="checkbox"]',
  'input[type="radio"]',
  'input[type="submit"]',
  ...['button', 'link', 'tab', 'menuitem', 'menuitemradio', 'option', 'switch', 'checkbox', 'radio'].map(
    (role) => `[role="${role}"]`,
  ),
].join(', ')

/** Describes a click on a control. The state it tells is the one before the control's own handler ran. */
export function actionFromClick(target: EventTarget | null): PageAction | undefined {
  const element = target instanceof Element ? target.closest(tracked) : null
  // one that can't be pressed for now is clicked all the same
  if (!element || element.matches('[aria-disabled="true"]')) return undefined
  const link = element.getAttribute('data-track-link')
  const href = element.getAttribute('href')
  const expanded = element.getAttribute('aria-expanded')
  return actionOf(element, {
    ...idOf(element),
    control: controlOf(element),
    ...(isCheckable(element) ? { checked: element.checked } : {}),
    ...stateOf(element),
    ...(expanded === null ? {} : { wasExpanded: expanded === 'true' }),
    ...(href?.startsWith('#') ? { to: href } : {}),
    ...(link === null ? {} : { link: link.slice(0, 300) }),
  })
}

/** Describes a choice in a list, a slider or a search. What is typed into other fields is never recorded. */
export function actionFromChange(target: EventTarget | null): PageAction | undefined {
  const data = changeData(target)
  return data && target instanceof Element ? actionOf(target, { ...data, ...idOf(target) }) : undefined
}

/** The area that a control stands in: the nearest named one, else its dialog, else the navigation. */
function trackArea(element: Element): string | undefined {
  const area = element.closest('[data-track-area]')?.getAttribute('data-track-area')
  if (area) return area
  const dialog = element.closest('[data-track-dialog]')
  if (dialog) return `dialog:${dialog.getAttribute('data-track-dialog')}`
  return element.closest('nav') ? 'navigation' : undefined
}

function actionOf(element: Element, data: UsageData): PageAction | undefined {
  if (element.closest('[data-track-off]')) return undefined
  const name = trackName(element).slice(0, 80)
  const area = trackArea(element)
  return name ? { kind: 'action', name, ...(area ? { area } : {}), data } : undefined
}

function changeData(target: EventTarget | null): UsageData | undefined {
  if (target instanceof HTMLSelectElement) return { control: 'select', value: target.value.slice(0, 80) }
  if (!(target instanceof HTMLInputElement)) return undefined
  if (target.type === 'range') return { control: 'slider', value: target.valueAsNumber }
  if (target.type === 'search') return { control: 'search', chars: target.value.trim().length }
  return undefined
}

function idOf(element: Element): UsageData {
  const id = element.closest('[data-track-id]')?.getAttribute('data-track-id')
  return id ? { id } : {}
}

function controlOf(element: Element): string {
  return element.getAttribute('role') ?? element.tagName.toLowerCase()
}

function stateOf(element: Element): UsageData {
  const state = element.getAttribute('aria-pressed') ?? element.getAttribute('aria-checked')
  return state === null ? {} : { state }
}

function isCheckable(element: Element): element is HTMLInputElement {
  return element instanceof HTMLInputElement && (element.type === 'checkbox' || element.type === 'radio')
}
