/** Goes on without what fails: that is logged, and the answer is then nothing. */
export async function orLog<T>(
  work: T | Promise<T>,
  message: string,
  log: (message: string, error: unknown) => void = console.error,
): Promise<T | undefined> {
  try {
    return await work
  } catch (error) {
    log(message, error)
    return undefined
  }
}
