import { expect, it } from 'vitest'
import { observable } from '#core/base/observable-value.ts'
import type { ArchiveChoice } from '#core/contract/account-calls.ts'
import type { FinishedSiteImport, SiteImportStatus } from '#core/contract/records/session-state.ts'
import { createArchiveRuns } from './archive-runs.ts'
import { createSiteRuns } from './site-runs.ts'

const finished = { source: 'zwift', state: 'stopped', done: 0, total: 0, finishedAt: '' } as const

it('reads the sites again whenever an import ends, whoever began it', async () => {
  const status = observable<SiteImportStatus>({ state: 'idle' })
  let reads = 0
  let end: (last: FinishedSiteImport) => void = () => {}
  const runs = createSiteRuns(
    {
      sources: async () => {
        reads += 1
        return []
      },
      start: (site) =>
        site === 'zwift'
          ? new Promise((resolve) => {
              end = resolve
            })
          : Promise.reject(new Error('An import is already running.')),
      setAuto: async () => {},
      forget: async () => {},
    },
    status,
  )
  status.set(finished)
  expect(reads).toBe(0)
  await runs.read()

  const run = runs.start('zwift')
  expect(runs.started.get()).toBe('zwift')
  status.set({ state: 'listing', source: 'zwift', found: 1 })
  expect(reads).toBe(1)
  status.set({ ...finished })
  end(finished)
  await run
  expect([reads, runs.started.get()]).toEqual([2, undefined])

  await runs.start('trainerroad')
  expect(runs.problem.get()).toBe('An import is already running.')
  await runs.setAuto('zwift', true)
  expect(runs.problem.get()).toBeUndefined()
})

it('remembers what came of an archive, and tells a wrong file from a failure', async () => {
  let answer: () => Promise<ArchiveChoice> = async () => ({ outcome: 'cancelled' })
  let isSiteThere = false
  const { run, ...archive } = createArchiveRuns({
    async askStrava() {
      if (!isSiteThere) throw new Error('The site is away.')
      return { outcome: 'limited', athleteId: '7' }
    },
    chooseArchive: () => answer(),
    now: () => 5,
  })
  const zipAfter = async (choose: () => Promise<ArchiveChoice>) => {
    answer = choose
    const choosing = archive.chooseZip()
    expect(run.get().zip).toEqual({ state: 'importing' })
    await choosing
    return run.get().zip
  }
  await archive.ask()
  expect(run.get().asked?.outcome).toBe('failed')
  isSiteThere = true

  const report = { added: 2, present: 0, notRides: 1, failed: 0 }
  expect(await zipAfter(answer)).toBeUndefined()
  expect(await zipAfter(async () => ({ outcome: 'not-archive' }))).toEqual({ state: 'not-archive' })
  expect(await zipAfter(() => Promise.reject(new Error('The disk is full.')))).toEqual({
    state: 'failed',
    message: 'The disk is full.',
  })
  expect(await zipAfter(async () => ({ outcome: 'done', ...report }))).toEqual({
    state: 'done',
    at: 5,
    report,
  })
  // the rides came in another way: nobody needs to ask for them again
  expect(run.get().asked).toBeUndefined()

  await archive.ask()
  expect(run.get()).toEqual({ isAsking: false, asked: { outcome: 'limited', at: 5 }, zip: undefined })
})
