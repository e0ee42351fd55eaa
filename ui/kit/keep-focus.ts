/**
 * A focused control may go away, mostly because it was pressed. The focus then goes to the heading over its place, so
 * that the rider reads and tabs on from there and not from the page's start.
 */
export function keepFocus(page: Document): void {
  let last: Element | undefined
  /** From the inside out: once the control is gone, nothing else tells where it was. */
  let around: readonly Element[] = []
  /** Around what opened a dialog, which may go away with what the dialog asks. */
  let aroundOpener: readonly Element[] = []

  const remember = ({ target }: FocusEvent) => {
    last = target instanceof Element ? target : undefined
    const places = last ? placesAround(last) : []
    if (!last?.closest('dialog')) aroundOpener = places
    around = [...places, ...aroundOpener]
  }
  // a press beside the control gives the focus up
  const forget = ({ target }: PointerEvent) => {
    if (!(target instanceof Element && last?.contains(target))) last = undefined
  }
  const observer = new MutationObserver(() => {
    if (!last || last.isConnected) return
    last = undefined
    if (page.activeElement !== page.body) return
    const heading =
      around.map(headingIn).find((found) => found !== null) ?? page.querySelector<HTMLElement>('main h1')
    if (!heading) return
    if (!heading.hasAttribute('tabindex')) heading.tabIndex = -1
    heading.focus({ preventScroll: true })
  })
  page.addEventListener('focusin', remember)
  page.addEventListener('pointerdown', forget, true)
  observer.observe(page.body, { childList: true, subtree: true })
}

/** No further than the screen or dialog that the control is in; what a dialog asks stands within that dialog. */
function placesAround(control: Element): readonly Element[] {
  const screen = control.closest('main, dialog:not(dialog dialog)')
  const places: Element[] = []
  for (let place = control.parentElement; screen?.contains(place); place = place!.parentElement) {
    places.push(place!)
  }
  return places
}

function headingIn(place: Element): HTMLElement | null {
  return place.isConnected ? place.querySelector<HTMLElement>('h1, h2, h3, h4') : null
}
