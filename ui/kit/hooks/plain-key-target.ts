import { openDialogs } from '../dialog/open-dialogs.ts'

export interface PlainKeyOptions {
  /** The keys also act while the calling screen's own dialog is open. */
  readonly withinDialog?: boolean
  /** The keys also act while the rider types in a field of one line. */
  readonly fromFields?: boolean
}

const textLikeInputs = ['text', 'number', 'email', 'tel', 'url', 'search', 'password', 'date']
const inputsWithoutText = ['checkbox', 'radio']

/** Whether a key without a modifier may act on the screen, or belongs to what has the focus. */
export function isPlainKeyTarget(
  press: KeyboardEvent,
  { withinDialog = false, fromFields = false }: PlainKeyOptions = {},
): boolean {
  if (press.defaultPrevented || press.metaKey || press.ctrlKey || press.altKey || press.isComposing) {
    return false
  }
  if (openDialogs().length > (withinDialog ? 1 : 0)) return false
  const { target } = press
  if (!(target instanceof HTMLElement) || target === document.body) return true
  if (target.isContentEditable || target.matches('textarea, select')) return false
  if (!(target instanceof HTMLInputElement)) return true
  return isTextLikeInput(target) ? fromFields : inputsWithoutText.includes(target.type)
}

export function isTextLikeInput({ type }: HTMLInputElement): boolean {
  return textLikeInputs.includes(type)
}

/** Enter and Space have a meaning of their own here. A choice of a group only keeps Space. */
export function isActivatableTarget(target: EventTarget | null): boolean {
  if (!(target instanceof Element)) return false
  const control = target.closest('button, a, summary')
  return control !== null && !control.matches('[role="radio"], [role="checkbox"]')
}
