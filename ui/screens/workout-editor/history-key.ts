const isMac = /mac/i.test(navigator.userAgent)

/** Outside of macOS the browser goes back and forward with these: in the editor they belong to the steps. */
export function isHistoryKey({ key, altKey }: Pick<KeyboardEvent, 'key' | 'altKey'>): boolean {
  return !isMac && altKey && (key === 'ArrowLeft' || key === 'ArrowRight')
}

/** What adds one step to the selection by a click. */
export const toggleClickWords = isMac ? '⌘-click' : 'Ctrl-click'
