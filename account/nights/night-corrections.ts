import type { Instant } from '#core/base/days.ts'
import { newId } from '#core/base/ids.ts'
import { present } from '#core/base/present.ts'
import { serialQueue } from '#core/base/serial-queue.ts'
import { recordOf } from '#core/base/unknown-values.ts'
import type { NightCorrectionInput } from '#core/contract/account-calls.ts'
import { CorrectionReason, type WellnessCorrection } from '#core/contract/records/goal-records.ts'
import { parseDayInput, parseProvider } from '../input-checks.ts'
import type { WellnessCorrectionStore } from './wellness-correction-store.ts'

/** The rider marks nights that a tracker got wrong. A night has one correction, however often it is marked. */
export interface NightCorrections {
  corrections(): Promise<readonly WellnessCorrection[]>
  markWrong(input: unknown): Promise<WellnessCorrection>
  countAgain(provider: unknown, day: unknown): Promise<void>
}

const maxNoteLength = 200

export function createNightCorrections(
  store: WellnessCorrectionStore,
  now: () => Instant,
  makeId = () => newId('wellnessCorrection'),
): NightCorrections {
  const inTurn = serialQueue()
  return {
    corrections: () => inTurn(() => store.list()),
    markWrong: (input) =>
      inTurn(async () => {
        const { provider, day, reason, note } = parseNightCorrection(input)
        const [first] = await store.forNight(provider, day)
        const at = now()
        const correction = present({
          id: first?.id ?? makeId(),
          provider,
          day,
          reason,
          note,
          createdAt: first?.createdAt ?? at,
          updatedAt: at,
        })
        await store.put(correction)
        return correction
      }),
    countAgain: (provider, day) =>
      inTurn(async () => {
        await store.removeNight(parseProvider(provider), parseDayInput(day, 'night'))
      }),
  }
}

export function parseNightCorrection(value: unknown): NightCorrectionInput {
  const input = recordOf(value)
  if (!input) throw new Error('Invalid night')
  const provider = parseProvider(input.provider)
  const day = parseDayInput(input.day, 'night')
  const reason = CorrectionReason.safeParse(input.reason)
  if (!reason.success) throw new Error('Invalid reason')
  return present({ provider, day, reason: reason.data, note: parseNote(input.note) })
}

function parseNote(value: unknown): string | undefined {
  if (value === undefined || value === null) return undefined
  const note = typeof value === 'string' ? value.trim() : undefined
  if (note === undefined || note.length > maxNoteLength) throw new Error('Invalid note')
  return note || undefined
}
