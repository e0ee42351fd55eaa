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

/** Whether Enter or Space has a meaning of its own where the focus is. Choices and switches keep only Space. */
export function isActivatingPress({ key, target }: KeyboardEvent): boolean {
  const control = target instanceof Element && target.closest('button, a, summary')
  if (!control) return false
  return key === ' ' || !control.matches('[role="radio"], [role="checkbox"], [role="switch"]')
}
