import { createContext, useContext } from 'react'

export type UsageData = Readonly<Record<string, unknown>>

/** What controls and screens tell of their use; whoever draws the page decides what becomes of it. */
export interface UsageRecording {
  record(entry: {
    readonly kind: 'view' | 'dialog' | 'close' | 'action' | 'devices' | 'milestone' | 'seen' | 'failed'
    readonly name: string
    /** The current view unless given. */
    readonly view?: string
    readonly area?: string
    readonly data?: UsageData
  }): void
  setView(view: string): void
}

const silent: UsageRecording = { record() {}, setView() {} }

const RecordingContext = createContext(silent)

export const UsageRecordingProvider = RecordingContext.Provider

/** The page's usage recorder, or one that records nothing where there is none. */
export function useActivity(): UsageRecording {
  return useContext(RecordingContext)
}
