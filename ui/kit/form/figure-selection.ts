import type { FocusEvent, MouseEvent } from 'react'

type Press = MouseEvent<HTMLInputElement>

/** What is typed after a click stands in a figure's place. A second click, or a drag after the first, corrects a part. */
export const figureSelection = {
  onFocus: ({ currentTarget }: FocusEvent<HTMLInputElement>) => currentTarget.select(),
  // pressed on what is selected, the browser places no caret once the hand has moved by a pixel
  onMouseDown({ currentTarget, button, detail }: Press) {
    if (button === 0 && detail === 1 && document.activeElement === currentTarget)
      getSelection()?.removeAllRanges()
  },
  // by such a hand, a double click selects only what lies before the pointer
  onDoubleClick: ({ currentTarget }: Press) => currentTarget.select(),
}
