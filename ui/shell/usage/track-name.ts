/** What usage records call an element: what its screen says, else what assistive technology reads, else its text. */
export function trackName(element: Element): string {
  return (
    element.getAttribute('data-track') ||
    collapse(element.getAttribute('aria-label')) ||
    labelledByText(element) ||
    (fieldLabelText(element) ??
      (visibleText(element) || collapse(element.getAttribute('title')) || element.tagName.toLowerCase()))
  )
}

const unread = '[aria-hidden="true"], select, input, textarea'

/** An element's text without its hidden parts and form fields. */
function visibleText(element: Element): string {
  if (!element.querySelector(unread)) return collapse(element.textContent)
  const copy = element.cloneNode(true) as Element
  for (const part of copy.querySelectorAll(unread)) part.remove()
  return collapse(copy.textContent)
}

function labelledByText(element: Element): string {
  const ids = collapse(element.getAttribute('aria-labelledby'))
  if (!ids) return ''
  return ids
    .split(' ')
    .map((id) => element.ownerDocument.getElementById(id))
    .map((label) => (label ? visibleText(label) : ''))
    .join(' ')
    .trim()
}

/** A field's own label, even when it is empty: a field has no text of its own to fall back on. */
function fieldLabelText(element: Element): string | undefined {
  const isField =
    element instanceof HTMLInputElement ||
    element instanceof HTMLSelectElement ||
    element instanceof HTMLTextAreaElement
  const label = isField ? element.labels?.[0] : undefined
  return label && visibleText(label)
}

function collapse(text: string | null): string {
  return (text ?? '').replace(/\s+/g, ' ').trim()
}
