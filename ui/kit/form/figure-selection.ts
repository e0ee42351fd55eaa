import type { FocusEvent, MouseEvent } from 'react'

type Press = MouseEvent<HTMLInputElement>

/** What is typed after a click stands in a figure's place. A second click, or a drag after the first, corrects a part. */
export const figureSelection = {
  onFocus: ({ currentTarget }: FocusEvent<HTMLInputElement>) => currentTarget.select(),
  // pressed on what is selected, the browser does nothing more once the hand has moved by a pixel
  onMouseDown({ button, shiftKey }: Press) {
    if (button === 0 && !shiftKey) getSelection()?.removeAllRanges()
  },
  // the browser takes only the minutes or the seconds of “2:00”
  onDoubleClick: ({ currentTarget }: Press) => currentTarget.select(),
}
