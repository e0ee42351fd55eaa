import { expect, it } from 'vitest'
import { openRider } from '#platform/testing/test-rider.ts'
import { takeBack } from './take-back.ts'

it('gives back the ride whose place a missed one took', async () => {
  const rider = await openRider('2026-10-05')
  const { missed, bends } = rider
  await rider.ride('2026-10-04')
  await rider.startPlan('2026-10-05')
  await rider.goTo('2026-10-07')
  await missed.refresh()
  const planned = await rider.calendar('2026-10-05')
  const made = await bends.answer(bends.questions.get()[0]!.occasion.id, 'yes')
  expect(await rider.calendar('2026-10-07', 1)).toBe('07 endurance–, 07 threshold')

  const moved = made.find(({ after }) => after.date === '2026-10-07')!
  await rider.schedule.move(moved.scheduledId!, '2026-10-08')
  expect(await takeBack(bends, moved)).toMatchObject({ ok: false, why: 'superseded' })
  await rider.schedule.move(moved.scheduledId!, '2026-10-07')
  expect(await takeBack(bends, moved)).toMatchObject({ ok: true })
  expect(await rider.calendar('2026-10-05')).toBe(planned)
})
