import { expect, test } from 'vitest'
import { openRider } from './rider-fixture.ts'

const asPlanned = '05 threshold, 07 endurance, 09 threshold, 11 endurance'

test('a missed hard ride is asked about, moved and brought back', async () => {
  const rider = await openRider('2026-10-05')
  const { missed, bends } = rider
  await rider.ride('2026-10-04')
  await rider.startPlan('2026-10-05')
  await rider.goTo('2026-10-07')
  await missed.refresh()

  const proposal = missed.proposal.get()
  expect(proposal).toMatchObject({ gap: 3, tier: 'carry_on', answered: false })
  expect(proposal?.changes.map(({ date, rule, after }) => [date, rule, after?.name])).toEqual([
    ['2026-10-05', 'L2', undefined],
    ['2026-10-07', 'L2', 'threshold'],
  ])
  const [question] = bends.questions.get()
  expect(question).toMatchObject({
    occasion: { id: proposal?.occasionId },
    decision: { alwaysKind: 'moved' },
  })

  await missed.answer('ride')
  const moved = '07 endurance–, 07 threshold, 09 threshold, 11 endurance'
  expect(await rider.calendar('2026-10-05')).toBe(moved)
  expect(missed.proposal.get()).toBeUndefined()
  await expect(missed.answer('ride')).rejects.toThrow('There is nothing to answer today.')

  expect(await bends.undoGroup(question!.occasion.id)).toMatchObject({ ok: true })
  expect(await rider.calendar('2026-10-05')).toBe(asPlanned)
  // what was answered once is not asked again
  await missed.refresh()
  expect(missed.proposal.get()).toMatchObject({ answered: true })
  expect(bends.questions.get()).toEqual([])
})

test('after days off the rider says why, and may repeat the week they missed', async () => {
  const rider = await openRider('2026-10-05')
  const { missed, bends } = rider
  await rider.ride('2026-10-04')
  await rider.startPlan('2026-10-05')
  await rider.goTo('2026-10-12')
  await missed.refresh()
  expect(missed.gap.get()).toEqual({
    step: 'reason',
    days: 8,
    missed: 4,
    today: { name: 'threshold', zone: 4, minutes: 60 },
    offSickFrom: '2026-10-05',
  })
  expect(missed.proposal.get()).toMatchObject({ question: 'reason', changes: [] })

  await missed.answerReason('busy')
  expect(missed.gap.get()).toBeUndefined()
  expect(missed.ask.get()).toEqual({ kind: 'week' })
  const { occasionId } = missed.proposal.get()!
  const made = await bends.answer(occasionId!, 'always')
  expect(made.map(({ rule, how }) => [rule, how])).toEqual([
    ['L5', 'always_tap'],
    ['L10', 'always_tap'],
  ])
  expect(await rider.calendar('2026-10-12')).toBe('12 endurance, 14 endurance, 16 threshold, 18 endurance')

  await missed.answer('step_back')
  // the missed week begins today, eased anew without another question
  expect(await rider.calendar('2026-10-12', 14)).toBe(
    '12 endurance, 14 endurance, 16 threshold, 18 endurance, 19 threshold, 21 endurance, 23 threshold, 25 endurance',
  )
  expect(bends.made.get().filter(({ undoHow }) => undoHow === 'later_answer')).toHaveLength(2)
  expect(bends.standing.get()?.easier).toBe(true)
  expect(missed.ask.get()).toMatchObject({ kind: 'finish', finish: '2026-12-06' })
  await expect(missed.answer('carry_on')).rejects.toThrow('There is nothing to answer today.')
})

test('a sick rider’s plan waits, and begins again with easy rides', async () => {
  const rider = await openRider('2026-10-05')
  const { missed } = rider
  await rider.ride('2026-10-04')
  await rider.startPlan('2026-10-05')
  await rider.goTo('2026-10-08')

  await missed.ill(false)
  expect(missed.status.get()).toEqual({ paused: { reason: 'ill', since: '2026-10-05', undoable: true } })
  expect(await rider.calendar('2026-10-05', 28)).toBe('')
  await expect(missed.ill(true)).rejects.toThrow("You're already off sick.")
  await missed.undoSick()
  expect(missed.gap.get()?.step).toBe('reason')
  expect(await rider.calendar('2026-10-05')).toBe(asPlanned)

  await missed.answerReason('still_sick')
  await rider.goTo('2026-10-12')
  await expect(missed.undoSick()).rejects.toThrow('That can no longer be undone.')
  await missed.back()
  expect(missed.status.get()).toEqual({})
  expect(await rider.calendar('2026-10-05', 14)).toBe(
    '12 threshold, 14 endurance, 16 threshold, 18 endurance',
  )
  expect(missed.proposal.get()).toMatchObject({ mode: 'ill', answered: false })
  await missed.answer('ride')
  expect(await rider.calendar('2026-10-12')).toBe('12 endurance, 14 endurance, 16 endurance, 18 endurance')

  await rider.ride('2026-10-12')
  await rider.week.setDay(4, { kind: 'ride', minutes: 90 })
  await missed.refresh()
  expect(missed.ask.get()).toEqual({ kind: 'longer', from: '2026-10-16' })
  await missed.answerLonger(true)
  expect(await rider.calendar('2026-10-16', 1)).toBe('16 long endurance')
  expect(missed.ask.get()?.kind).not.toBe('longer')
})

test('an injured rider’s hard rides are easy until they are cleared', async () => {
  const rider = await openRider('2026-10-05')
  const { missed } = rider
  await rider.ride('2026-10-04')
  await rider.startPlan('2026-10-05')
  await missed.injured('easy_only')
  expect(await rider.calendar('2026-10-05')).toBe('05 endurance, 07 endurance, 09 endurance, 11 endurance')
  expect(missed.status.get()).toEqual({ injured: 'easy_only' })
  await rider.goTo('2026-10-12')
  await missed.refresh()
  expect(missed.ask.get()).toEqual({ kind: 'cleared' })
  await missed.answerCleared(true)
  expect(await rider.calendar('2026-10-12')).toBe('12 threshold, 14 endurance, 16 threshold, 18 endurance')
})
