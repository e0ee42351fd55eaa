/** The component path that the page's framework gives with a failure to draw. */
export function componentStackOf(info: { readonly componentStack?: string | null | undefined }): {
  readonly componentStack?: string
} {
  const componentStack = info.componentStack?.trim().slice(0, 4000)
  return componentStack ? { componentStack } : {}
}

/** Lets an error run into the global error reporting, or onto the console where there is none. */
export function reportUncaught(error: unknown): void {
  if (typeof globalThis.reportError === 'function') globalThis.reportError(error)
  else console.error(error)
}
