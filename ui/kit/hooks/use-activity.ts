import type { UsageRecording } from '../usage/recording.ts'
import { useOptionalPlatform } from './use-platform.tsx'

const silent: UsageRecording = { record() {}, setView() {} }

/** The page's usage recorder, or one that records nothing where there are no services. */
export function useActivity(): UsageRecording {
  return useOptionalPlatform()?.activity ?? silent
}
