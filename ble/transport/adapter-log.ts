export type AdapterLog = (
  level: 'debug' | 'info' | 'warn' | 'error',
  message: string,
  detail?: unknown,
) => void

export const consoleLog: AdapterLog = (level, message, detail) => {
  if (level === 'debug') return
  const line = `${new Date().toISOString()} [noble] ${message}`
  console[level](...(detail === undefined ? [line] : [line, detail]))
}

export function toError(value: unknown): Error {
  if (value instanceof Error) return value
  return new Error(typeof value === 'string' ? value : `Non-Error thrown: ${String(value)}`)
}
