/*
 * Checks edits under a locked total: the steps that aren't selected must give or take what the
 * edit changes, and an edit they can't make up for is cut short or refused. The drafts hold steady
 * steps at one intensity, so the cases differ by length alone.
 */
import { expect, it } from 'vitest'
import type { WorkoutStep } from '../../contract/records/workout-records.ts'
import { deleteSelectedLocked, insertCopiesLocked, resizeSelectedLocked } from './locked-length.ts'
import { draftFromSteps, draftSeconds, type WorkoutDraft } from './workout-draft.ts'

const draftOf = (...seconds: readonly number[]) =>
  draftFromSteps(
    seconds.map((own): WorkoutStep => ({ kind: 'steady', seconds: own, pct: 90 })),
    [],
  )
const lengths = (draft: WorkoutDraft) => draft.steps.map(({ seconds }) => seconds)

it('changes lengths as far as the other steps can make up for it', () => {
  const draft = draftOf(300, 20, 25)
  const locked = draftSeconds(draft)
  const longer = resizeSelectedLocked(draft, [0], 60, locked)
  // The others can fall from 20 and 25 to 5 each, which frees 15 and 20 seconds.
  expect(longer).toMatchObject({ allowed: 35, held: true })
  expect(lengths(longer.draft)).toEqual([335, 5, 5])
  expect(resizeSelectedLocked(draft, [0], 20, locked)).toMatchObject({ allowed: 20, held: false })
  expect(resizeSelectedLocked(draft, [0], 60, undefined)).toMatchObject({ allowed: 60, held: false })
  // nobody is left to make up for it
  expect(resizeSelectedLocked(draft, [0, 1, 2], -5, locked)).toEqual({ draft, allowed: 0, held: true })
})

it('keeps the whole length when steps come and go, or leaves them', () => {
  const draft = draftOf(300, 60)
  const { draft: grown, inserted } = insertCopiesLocked(draft, [1], 2, 360)
  expect([inserted, draftSeconds(grown), grown.steps.length]).toEqual([[2], 360, 3])
  // The one step left takes over the 60 seconds of the deleted one.
  expect(lengths(deleteSelectedLocked(draft, [1], 360))).toEqual([360])
  const full = draftOf(5, 5)
  // Three steps of at least 5 seconds can't fit into 10, so the copy is refused.
  expect(insertCopiesLocked(full, [0], 0, 10)).toEqual({ draft: full, inserted: [] })
})
