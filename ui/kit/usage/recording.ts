import type { UsageEntry, UsageRecorder } from '#core/contract/activity-recorder.ts'

/** What screens and controls use of the page's usage recorder. */
export type UsageRecording = Pick<UsageRecorder, 'record' | 'setView'>
export type UsageData = NonNullable<UsageEntry['data']>
