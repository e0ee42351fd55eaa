/** The dialogs on the page, the one in front last. */
export function openDialogs(): readonly Element[] {
  return [...document.querySelectorAll('[role="dialog"], [role="alertdialog"], dialog[open]')]
}
