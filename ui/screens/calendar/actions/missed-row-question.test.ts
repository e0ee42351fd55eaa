import { expect, it } from 'vitest'
import { missedYesAnswer } from '#core/schedule/missed/missed-proposal.ts'
import { riderOnPlan } from '#platform/testing/test-rider.ts'
import { missedQuestionFor } from './missed-row-question.ts'

it('makes today’s ride easy on a yes to that, also where the missed week could be repeated', async () => {
  const rider = await riderOnPlan()
  const { missed } = rider
  for (const day of ['2026-10-05', '2026-10-07', '2026-10-09', '2026-10-11']) await rider.ride(day)
  const today = '2026-10-19'
  await rider.goTo(today)
  await missed.refresh()
  await missed.answerReason('busy')
  expect(missed.ask.get()?.kind).toBe('week')

  const [row] = (await rider.dayOn(today)).planned
  const proposal = missed.proposal.get()!
  expect(missedQuestionFor(row!, proposal, today)).toMatchObject({
    words: 'Seven days off. An easy hour instead of the threshold ride?',
    yes: 'Yes, easy',
  })
  await missed.answer(missedYesAnswer(proposal))
  expect(await rider.calendar(today, 3)).toBe('19 endurance, 21 endurance')
})
