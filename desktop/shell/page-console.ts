import type { Protocol } from 'devtools-protocol'
import type { BrowserSession } from './debugging-pipe.ts'

type OnConsole = (level: 'warning' | 'error', text: string) => void

/** Passes on the page's warnings and errors, with the place they come from. */
export function watchPageConsole(page: BrowserSession, onConsole: OnConsole): void {
  page.on('Runtime.consoleAPICalled', ({ type, args, stackTrace }) => {
    if (type !== 'warning' && type !== 'error') return
    const [frame] = stackTrace?.callFrames ?? []
    onConsole(type, `${args.map(textOf).join(' ')}${placeOf(frame?.url, frame?.lineNumber)}`)
  })
  page.on('Runtime.exceptionThrown', ({ exceptionDetails }) => {
    const { text, exception, url, lineNumber } = exceptionDetails
    onConsole('error', `${text} ${exception ? textOf(exception) : ''}${placeOf(url, lineNumber)}`)
  })
  page.on('Log.entryAdded', ({ entry }) => {
    if (entry.level === 'warning' || entry.level === 'error') {
      onConsole(entry.level, `${entry.text}${placeOf(entry.url, entry.lineNumber)}`)
    }
  })
}

const textOf = (value: Protocol.Runtime.RemoteObject): string =>
  typeof value.value === 'string'
    ? value.value
    : ((value.preview && value.subtype !== 'error' ? previewOf(value.preview) : value.description) ??
      JSON.stringify(value.value) ??
      value.type)

const previewOf = ({ properties }: Protocol.Runtime.ObjectPreview) =>
  `{ ${properties.map(({ name, value }) => `${name}: ${value}`).join(', ')} }`

/** The browser counts lines from 0. */
const placeOf = (url: string | undefined, line: number | undefined) =>
  url ? ` (${url}:${(line ?? 0) + 1})` : ''
