import { serialQueue } from '#core/base/serial-queue.ts'
import type { WindowMode } from '#core/contract/bridge.ts'

export interface WindowModesOptions {
  readonly strip: RideStrip
  leaveFullScreen(): Promise<void>
  bringForward(): Promise<void>
  onChange(mode: WindowMode): void
  onAvailableChange(available: boolean): void
}

/** The thin window across the bottom of the screen that holds the page in minimal mode. */
export interface RideStrip {
  /** False when there is no page to put into it. */
  open(): Promise<boolean>
  close(): Promise<void>
  dock(): Promise<void>
  showCue(text: string): Promise<void>
  hideCue(): Promise<void>
}

export interface WindowModes {
  get(): WindowMode
  isAvailable(): boolean
  set(mode: WindowMode): Promise<void>
  setAvailable(available: boolean): Promise<void>
  toggle(): Promise<void>
  redock(): Promise<void>
  showCue(text: string): Promise<void>
  hideCue(): Promise<void>
  /** The page is gone: back to the full window for the next one. */
  reset(): Promise<void>
}

/** Switches between the full window and the strip for riding beside other applications. */
export function createWindowModes(options: WindowModesOptions): WindowModes {
  const { strip } = options
  const inTurn = serialQueue()
  let mode: WindowMode = 'full'
  let isAvailable = false

  const change = (next: WindowMode) => {
    mode = next
    options.onChange(next)
  }
  const changeAvailable = (next: boolean) => {
    if (next === isAvailable) return
    isAvailable = next
    options.onAvailableChange(next)
  }
  const enter = async () => {
    if (mode === 'minimal' || !isAvailable) return
    await options.leaveFullScreen()
    // the ride may have ended while full screen did
    if (isAvailable && (await strip.open())) change('minimal')
  }
  const leave = async () => {
    if (mode === 'full') return
    await strip.close()
    change('full')
  }

  return {
    get: () => mode,
    isAvailable: () => isAvailable,
    set: (next) => inTurn(next === 'minimal' ? enter : leave),
    setAvailable: (available) =>
      inTurn(async () => {
        changeAvailable(available)
        if (available || mode === 'full') return
        await leave()
        await options.bringForward()
      }),
    toggle: () => inTurn(() => (mode === 'full' ? enter() : leave())),
    redock: () => inTurn(async () => (mode === 'minimal' ? strip.dock() : undefined)),
    showCue: (text) => inTurn(async () => (mode === 'minimal' ? strip.showCue(text) : undefined)),
    hideCue: () => inTurn(async () => (mode === 'minimal' ? strip.hideCue() : undefined)),
    reset() {
      changeAvailable(false)
      return inTurn(leave)
    },
  }
}
