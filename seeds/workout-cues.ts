import type { WorkoutText } from '#core/contract/records/workout-records.ts'
import { secondsOf } from '#core/training/rides/seconds-of.ts'
import type { ActOption, WorkoutBlock, WorkoutFamily } from '#core/workouts/workout-family.ts'

const noticeSeconds = 20

/** What a rider wants to know when plain riding begins; the other families say what comes next. */
const plainRidingCues: Readonly<Record<string, string>> = {
  'recovery-spin': 'Softer than you think. That is the whole point.',
  'endurance-steady': 'Settle in. You should be able to talk in whole sentences.',
  'endurance-held': 'Ormelo holds your heart rate from here. Let the watts move.',
  'endurance-rolling': 'The power wanders from here, as it does on a road.',
}

export function mainCues(
  family: WorkoutFamily,
  prescription: string,
  main: readonly WorkoutBlock[],
  startSeconds: number,
): readonly WorkoutText[] {
  const plain = plainRidingCues[family.key]
  if (plain) return [{ atSeconds: startSeconds, message: plain }]
  return [...nextCue(prescription, main, startSeconds), ...countCues(main, startSeconds)]
}

export function actCues(act: ActOption, startSeconds: number): readonly WorkoutText[] {
  return nextCue(act.prescription, act.blocks, startSeconds)
}

export function easyFromHereCue(work: readonly WorkoutBlock[], startSeconds: number): readonly WorkoutText[] {
  const lastWork = work.findLastIndex((block) => block.role === 'work' && !block.rolling)
  if (lastWork < 0) return []
  const atSeconds = startSeconds + secondsOf(work.slice(0, lastWork + 1))
  return [{ atSeconds, message: 'The work is done. Easy from here.' }]
}

function nextCue(
  prescription: string,
  blocks: readonly WorkoutBlock[],
  startSeconds: number,
): readonly WorkoutText[] {
  const firstWork = blocks.findIndex((block) => block.role === 'work')
  const atSeconds = startSeconds + secondsOf(blocks.slice(0, firstWork)) - noticeSeconds
  // the rider is in that ride already
  const efforts = prescription.replace(/ (?:inside|at the end of) a long endurance ride$/, '')
  return [{ atSeconds, message: `Next: ${efforts}` }]
}

/** Counts the sets, or the efforts when there is one set. */
function countCues(main: readonly WorkoutBlock[], startSeconds: number): readonly WorkoutText[] {
  const work = main.flatMap((block, index) => (block.role === 'work' ? [{ block, index }] : []))
  const sets = new Set(work.map(({ block }) => block.set)).size
  const keyOf = (block: WorkoutBlock) => (sets > 1 ? block.set : block.rep)
  const starts = work.filter(
    ({ block }, place) => keyOf(block) !== (work[place - 1] && keyOf(work[place - 1]!.block)),
  )
  const noun = sets > 1 ? 'Set' : 'Effort'
  return starts.slice(1).map(({ index }, place) => ({
    atSeconds: startSeconds + secondsOf(main.slice(0, index)),
    message: `${noun} ${place + 2} of ${starts.length}`,
  }))
}
