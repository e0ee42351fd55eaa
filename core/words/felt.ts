/*
 * Turns stored answers about how a ride felt into the words the rider chose from.
 * `feltAnswerWords` does the translation for all five answers, and both the summary line and the
 * note on a changed answer build on it, so a label edited in the tables changes in each place. The
 * labels are exported for use elsewhere too.
 */
import { present } from '../base/present.ts'
import type { RideResponse } from '../contract/records/ride-records.ts'
import { type FeelWord, feelFromRpe } from '../training/rides/ride-feel.ts'
import type { RideAnswers } from '../training/rides/ride-response.ts'
import { joinFacts } from './phrases.ts'

/**
 * Tied to the keys of `RideAnswers`: a new answer there fails to compile until `changedAnswers`
 * has words for it.
 */
export type FeltField = keyof RideAnswers

const feelLabels: Readonly<Record<FeelWord, string>> = {
  easy: 'Easy',
  moderate: 'Moderate',
  hard: 'Hard',
  very_hard: 'Very hard',
  all_out: 'All out',
}
const changedAnswers: Readonly<Record<FeltField, string>> = {
  rpe: 'how hard',
  legs: 'legs',
  room: 'room',
  endedWhy: 'why you stopped',
  turnedDownWhy: 'why you turned the intensity down',
}

/**
 * `satisfies` makes sure each possible answer has a label, while `as const` keeps the exact
 * strings as types. The three tables below work the same way.
 */
export const legsLabels = {
  fresh: 'Fresh',
  normal: 'Normal',
  heavy: 'Heavy',
} as const satisfies Readonly<Record<NonNullable<RideResponse['legs']>, string>>
export const roomLabels = {
  comfortable: 'Comfortable',
  warm: 'Warm',
  too_hot: 'Too hot',
} as const satisfies Readonly<Record<NonNullable<RideResponse['room']>, string>>
export const endedWhyLabels = {
  time: 'Out of time',
  gassed: 'Gassed',
  sick: 'Sick',
  equipment: 'Equipment problem',
} as const satisfies Readonly<Record<NonNullable<RideResponse['endedWhy']>, string>>
export const turnedDownWhyLabels = {
  too_hard: 'Too hard',
  hurt: 'Something hurt',
  not_feeling_it: 'Not feeling it',
  equipment: 'Equipment problem',
} as const satisfies Readonly<Record<NonNullable<RideResponse['turnedDownWhy']>, string>>

/** `Very hard`, for how hard a ride felt from 1 to 5. */
export function rpeWord(rpe: number): string {
  // The number is first mapped to a feel word, so the scale's steps are decided in `feelFromRpe`
  // and not here.
  return feelLabels[feelFromRpe(rpe)]
}

/** What the rider answered, in the words of the choices. */
export function feltAnswerWords(answers: RideAnswers = {}): Readonly<Partial<Record<FeltField, string>>> {
  // `rpe` is a number and is compared with undefined, so that a zero would not pass for no answer;
  // the others are text keys, where a plain truth check will do.
  const { rpe, legs, room, endedWhy, turnedDownWhy } = answers
  return present({
    rpe: rpe === undefined ? undefined : rpeWord(rpe),
    legs: legs && legsLabels[legs],
    room: room && roomLabels[room],
    endedWhy: endedWhy && endedWhyLabels[endedWhy],
    turnedDownWhy: turnedDownWhy && turnedDownWhyLabels[turnedDownWhy],
  })
}

/** `Very hard · Legs heavy · Room too hot`; nothing without one of these answers. */
export function feltSummary(response: RideAnswers | undefined): string | undefined {
  // The two reasons, for stopping and for turning down, are left out of the summary.
  const { rpe, legs, room } = feltAnswerWords(response)
  return (
    joinFacts(rpe, legs && `Legs ${legs.toLowerCase()}`, room && `Room ${room.toLowerCase()}`) || undefined
  )
}

/** `Kept: legs changed from Fresh to Heavy.` */
export function keptChangeWords(field: FeltField, from: RideAnswers, to: RideAnswers): string | undefined {
  const before = feltAnswerWords(from)[field]
  const after = feltAnswerWords(to)[field]
  // Both sides need an answer: one given for the first time, or taken back, yields nothing. Equal
  // answers are not filtered out here, so the caller has to compare them first.
  return before && after && `Kept: ${changedAnswers[field]} changed from ${before} to ${after}.`
}
