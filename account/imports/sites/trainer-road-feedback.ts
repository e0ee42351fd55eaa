import { present } from '#core/base/present.ts'
import { recordOf } from '#core/base/unknown-values.ts'
import { rideLimits } from '#core/contract/records/limits.ts'
import type { SourceFeedback } from '#core/contract/records/ride-records.ts'
import { feelWords } from '#core/training/rides/ride-feel.ts'
import type { RideFeedback } from './site-source.ts'

type Fields = Readonly<Record<string, unknown>>

/** Each answer there leads to the next question, and names the answer before. */
const longestChain = 8

export function trainerRoadFeedback(activity: Fields): RideFeedback {
  const chain = surveyChain(activity.surveyResponse)
  return {
    endedEarly: activity.isCutShort === true,
    feedback: present<SourceFeedback>({
      site: 'trainerroad',
      felt: feltOfSurvey(chain),
      stopReasons: stopReasons(chain),
      text: chain.map(({ text }) => noteOf(text)).find((text) => text !== undefined),
      notes: noteOf(activity.notes),
    }),
  }
}

function surveyChain(response: unknown): readonly Fields[] {
  const chain: Fields[] = []
  for (let next = recordOf(response); next && chain.length < longestChain; next = recordOf(next.parent)) {
    chain.push(next)
  }
  return chain
}

function feltOfSurvey(chain: readonly Fields[]): SourceFeedback['felt'] {
  const wordOf = (number: unknown) => (typeof number === 'number' ? feelWords[number - 1] : undefined)
  const rated = chain.find(({ rpe }) => wordOf(rpe))
  const chosen = chain.find(({ isFailSurvey, id }) => isFailSurvey === false && wordOf(id))
  return wordOf(rated?.rpe) ?? wordOf(chosen?.id)
}

function stopReasons(chain: readonly Fields[]): readonly string[] | undefined {
  const reasons = chain
    .filter(({ isFailSurvey }) => isFailSurvey === true)
    .flatMap((survey) => {
      const listed = Array.isArray(survey.reasons) ? survey.reasons.flatMap(displayNameOf) : []
      return listed.length > 0 ? listed : displayNameOf(survey)
    })
  const kept = [...new Set(reasons)].slice(0, rideLimits.stopReasons)
  return kept.length > 0 ? kept : undefined
}

function displayNameOf(value: unknown): readonly string[] {
  const name = recordOf(value)?.translatedDisplayName
  return typeof name === 'string' && name.trim() !== '' ? [name.trim().slice(0, rideLimits.textLength)] : []
}

function noteOf(value: unknown): string | undefined {
  return typeof value === 'string' && value.trim() !== ''
    ? value.trim().slice(0, rideLimits.noteLength)
    : undefined
}
