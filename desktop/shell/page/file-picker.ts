/** Shows the system's dialog for one file. Nothing when the rider cancelled. */
export function pickFile(extensions: readonly string[]): Promise<File | undefined> {
  const input = document.createElement('input')
  input.type = 'file'
  input.accept = extensions.map((extension) => `.${extension}`).join(',')
  return new Promise((resolve) => {
    input.addEventListener('change', () => resolve(input.files?.[0]))
    input.addEventListener('cancel', () => resolve(undefined))
    input.click()
  })
}

interface SavePicker {
  showSaveFilePicker(options: { readonly suggestedName: string }): Promise<{ getFile(): Promise<File> }>
}

/** Shows the system's dialog for saving. The answer is the file, still empty, at the place that the rider chose. */
export async function pickSavePlace(name: string): Promise<File | undefined> {
  try {
    const place = await (window as unknown as SavePicker).showSaveFilePicker({ suggestedName: name })
    return await place.getFile()
  } catch (error) {
    if (error instanceof DOMException && error.name === 'AbortError') return undefined
    throw error
  }
}
