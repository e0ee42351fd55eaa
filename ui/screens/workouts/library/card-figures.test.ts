import { expect, it } from 'vitest'
import { cardFigures } from './card-figures.ts'
import { highlightSearchWords } from './highlight-search-words.ts'

const figures = { durationSeconds: 2700, load: 40.4, effort: 0.7 }
const values = (...of: Parameters<typeof cardFigures>) => cardFigures(...of).map(({ value }) => value)

it('tells all lengths of a workout that holds the heart rate, and what it takes roughly', () => {
  const held = { ...figures, steps: [{ kind: 'heart', seconds: 2700, pct: 65, planPct: 65 }] } as const
  const longer = { id: 'b', durationSeconds: 5400, load: 39.6, effort: 0.7 }
  const lengths = [{ id: 'a', ...figures }, longer]
  expect(values({ ...held, lengths }, false)).toEqual(['45 min–1 h 30 min', '≈40', '≈0.70'])
  expect(values({ ...held, lengths: [lengths[0]!, { ...longer, load: 82 }] }, false)[1]).toBe('≈40–82')
  expect(values(held, false)).toEqual(['45 min', '≈40', '≈0.70'])
  expect(values({ ...figures, steps: [] }, true)).toEqual(['About 45 min', '40', '0.70'])
})

it('marks what a search found, however it was typed', () => {
  const found = (text: string, search: string) =>
    highlightSearchWords(text, search).flatMap((part) => (part.found ? part.text : []))
  expect(found('2 × 20 min Sweet spot', '2x20 sweetspot')).toEqual(['2 × 20', 'Sweet spot'])
  expect(found('8 × 45 s sprints', '8x45s')).toEqual(['8 × 45 s'])
  expect(found('Up (and down)', '(a')).toEqual(['(a'])
  expect(highlightSearchWords('Tempo', ' ')).toEqual([{ text: 'Tempo', found: false }])
})
