import type { MouseEvent, MouseEventHandler } from 'react'

/**
 * What pressing a button does, unless it can't be pressed for now. It keeps the focus then, which `disabled` would take
 * from it: the next press of its key would be the page's, and Space pauses a ride.
 */
export function pressUnless(isOff: boolean, onPress: MouseEventHandler<HTMLButtonElement> | undefined) {
  return isOff ? { 'aria-disabled': true, onClick: ignorePress } : { onClick: onPress }
}

/** Nor does it send its form, or open what belongs to it. */
function ignorePress(press: MouseEvent): void {
  press.preventDefault()
}
