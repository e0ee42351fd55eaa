import { useState } from 'react'
import { easeInOut, useTween } from '../../../kit/hooks/use-tween.ts'

const filledShare = 0.92
const leastFilledShare = 0.4
const moveMs = 400

/**
 * The seconds that the graph's width stands for. There is room to make the workout longer, and nothing changes its
 * scale under the rider's hand: while `held`, the span stays as it is.
 */
export function useTimeSpan(totalSeconds: number, held: boolean): number {
  const [span, setSpan] = useState(totalSeconds / filledShare)
  if (!held && (totalSeconds > span || totalSeconds < span * leastFilledShare)) {
    setSpan(totalSeconds / filledShare)
  }
  return useTween(span, moveMs, easeInOut)
}
