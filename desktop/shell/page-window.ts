import type { Protocol } from 'devtools-protocol'
import type { Browser } from './browser.ts'
import type { BrowserSession } from './debugging-pipe.ts'
import { type MessageFromPage, type MessageToPage, portBindingName } from './page-port.ts'
import { pageOrigin, servePageFiles } from './served-files.ts'
import { fromWire, toWire } from './wire-format.ts'

export interface PageRequest {
  /** False for a call that does not come from the window's own page, such as one of a frame in it. */
  readonly trusted: boolean
  readonly channel: string
  readonly args: readonly unknown[]
}

export interface PageMessage {
  readonly trusted: boolean
  readonly channel: string
  readonly message: unknown
}

export interface PageWindowOptions {
  /** The built page: a folder with an `index.html`. */
  readonly folder: string
  /** Runs in the page before its own scripts. */
  readonly pageScript: string
  answer(request: PageRequest): Promise<unknown>
  receive(message: PageMessage): void
  openExternal(address: string): void
  onError(error: unknown): void
}

export interface PageWindow {
  send(channel: string, payload?: unknown): void
  reload(): Promise<void>
}

export async function openPageWindow(browser: Browser, options: PageWindowOptions): Promise<PageWindow> {
  const { page, targetId } = await attachPage(browser)
  /** Where the page's own script runs: calls from anywhere else are not trusted. */
  let pageContext: number | undefined

  page.on('Runtime.executionContextCreated', ({ context }) => {
    if (isPageContext(context, targetId)) pageContext = context.id
  })
  page.on('Runtime.executionContextDestroyed', ({ executionContextId }) => {
    if (executionContextId === pageContext) pageContext = undefined
  })
  page.on('Runtime.executionContextsCleared', () => {
    pageContext = undefined
  })

  const deliver = (context: number, text: string) => {
    page
      .send('Runtime.callFunctionOn', {
        functionDeclaration: `(text) => { globalThis.${portBindingName}.receive(text) }`,
        executionContextId: context,
        arguments: [{ value: text }],
        silent: true,
      })
      // the page went away meanwhile, and whatever waited for the answer went with it
      .catch(() => undefined)
  }

  page.on('Runtime.bindingCalled', ({ name, payload, executionContextId }) => {
    if (name !== portBindingName) return
    const message = fromWire(payload) as MessageFromPage
    const trusted = executionContextId === pageContext
    if (!('id' in message)) {
      options.receive({ trusted, ...message })
      return
    }
    const { id, channel, args } = message
    answerText(id, () => options.answer({ trusted, channel, args })).then((text) =>
      deliver(executionContextId, text),
    )
  })

  await Promise.all([
    servePageFiles(page, {
      folder: options.folder,
      onForeignPage: options.openExternal,
      onError: options.onError,
    }),
    page.send('Page.enable'),
    page.send('Runtime.enable'),
    page.send('Runtime.addBinding', { name: portBindingName }),
    page.send('Page.addScriptToEvaluateOnNewDocument', { source: options.pageScript }),
  ])
  await page.send('Page.navigate', { url: `${pageOrigin}/` })

  return {
    send(channel, payload) {
      if (pageContext !== undefined) deliver(pageContext, toWire({ channel, payload }))
    },
    reload: () => page.send('Page.reload'),
  }
}

async function attachPage({ pipe }: Browser): Promise<{ page: BrowserSession; targetId: string }> {
  const attached = new Promise<Protocol.Target.AttachedToTargetEvent>((resolve) => {
    const stop = pipe.browser.on('Target.attachedToTarget', (event) => {
      if (event.targetInfo.type !== 'page') return
      stop()
      resolve(event)
    })
  })
  const gone = pipe.closed.then(() => {
    throw new Error('The browser closed before its window opened.')
  })
  await pipe.browser.send('Target.setAutoAttach', {
    autoAttach: true,
    waitForDebuggerOnStart: false,
    flatten: true,
  })
  const { sessionId, targetInfo } = await Promise.race([attached, gone])
  return { page: pipe.page(sessionId), targetId: targetInfo.targetId }
}

function isPageContext(context: Protocol.Runtime.ExecutionContextDescription, targetId: string): boolean {
  const place = context.auxData as { readonly isDefault?: boolean; readonly frameId?: string } | undefined
  return context.origin === pageOrigin && place?.isDefault === true && place.frameId === targetId
}

async function answerText(id: number, answer: () => Promise<unknown>): Promise<string> {
  try {
    return toWire({ id, ok: true, value: await answer() } satisfies MessageToPage)
  } catch (error) {
    return toWire({ id, ok: false, error: messageOf(error) } satisfies MessageToPage)
  }
}

const messageOf = (error: unknown) => (error instanceof Error ? error.message : String(error))
