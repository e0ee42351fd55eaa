/** A browser opens a file that is dropped on its window, in place of the page. */
export function ignoreDroppedFiles(): void {
  for (const event of ['dragover', 'drop']) {
    window.addEventListener(event, (drop) => drop.preventDefault())
  }
}
