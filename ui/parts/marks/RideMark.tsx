import { Play } from 'lucide-react'

/** Stands before the words of whatever starts the rider's legs. */
export function RideMark() {
  return <Play size="1em" fill="currentcolor" aria-hidden="true" />
}
