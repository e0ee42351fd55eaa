/** A reference for the heading of a view that takes another's place: reading goes on there. */
export function focusFirst(heading: HTMLElement | null): void {
  heading?.focus({ preventScroll: true })
}
