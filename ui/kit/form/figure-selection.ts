import type { FocusEvent, MouseEvent } from 'react'

type Press = MouseEvent<HTMLInputElement>

/** Has the focus, and was neither clicked nor typed in since. */
let fresh: EventTarget | undefined

/** What is typed after a click stands in a figure’s place, also where it had the focus. A second click, or a drag, corrects a part. */
export const figureSelection = {
  onFocus({ currentTarget }: FocusEvent<HTMLInputElement>) {
    fresh = currentTarget
    currentTarget.select()
  },
  onInput() {
    fresh = undefined
  },
  // pressed on what is selected, the browser does nothing more once the hand has moved by a pixel
  onMouseDown({ button, shiftKey }: Press) {
    if (button === 0 && !shiftKey) getSelection()?.removeAllRanges()
  },
  onClick({ currentTarget }: Press) {
    if (currentTarget === fresh) currentTarget.select()
    fresh = undefined
  },
  // the browser takes only the minutes or the seconds of “2:00”
  onDoubleClick: ({ currentTarget }: Press) => currentTarget.select(),
}
