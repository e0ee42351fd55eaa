import type { ReactNode } from 'react'
import { unbrokenLengths } from '#core/words/durations.ts'

/** Plain words with their lengths in one piece; other content as it is. */
export function wholeLengths(content: ReactNode): ReactNode {
  return typeof content === 'string' ? unbrokenLengths(content) : content
}
