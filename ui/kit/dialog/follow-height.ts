/** Lets a dialog grow and shrink smoothly with its panel. */
export function followHeight(dialog: HTMLElement, panel: HTMLElement): () => void {
  let followed = false
  const settle = (event: TransitionEvent) => {
    if (event.target === dialog && event.propertyName === 'height') dialog.removeAttribute('data-resizing')
  }
  const follow = () => {
    const style = getComputedStyle(dialog)
    const height = panel.offsetHeight
    const limit = Number.parseFloat(style.maxHeight)
    const scrolls = height > limit
    dialog.style.overflowY = scrolls ? '' : 'hidden'
    if (!followed) {
      followed = true
      dialog.style.height = `${height}px`
      // laid out at this height first, so that the transition starts with the next change
      dialog.getBoundingClientRect()
      dialog.setAttribute('data-followed', '')
      return
    }
    const distance = Math.abs((scrolls ? limit : height) - dialog.getBoundingClientRect().height)
    dialog.style.height = `${height}px`
    dialog.toggleAttribute(
      'data-resizing',
      distance > 0.5 && Number.parseFloat(getComputedStyle(dialog).transitionDuration) > 0,
    )
  }
  const observer = new ResizeObserver(follow)
  observer.observe(panel)
  dialog.addEventListener('transitionend', settle)
  dialog.addEventListener('transitioncancel', settle)
  return () => {
    observer.disconnect()
    dialog.removeEventListener('transitionend', settle)
    dialog.removeEventListener('transitioncancel', settle)
    dialog.style.height = ''
    dialog.style.overflowY = ''
    dialog.removeAttribute('data-followed')
    dialog.removeAttribute('data-resizing')
  }
}
