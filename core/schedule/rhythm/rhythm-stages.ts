/** Names a stage of the reading with its version, so that a reading tells how it was made. */
function stageTag(name: string, version: number): string {
  return `${name}@${version}`
}

/** The stages of the reading that this application makes by itself. */
export const rhythmStages = {
  segmenter: stageTag('weekdays', 1),
  summariser: stageTag('ridden-dates', 1),
  judge: stageTag('ridden-share', 1),
  policy: stageTag('week-questions', 1),
  writer: stageTag('week-words', 1),
} as const

export type RhythmStages = Readonly<Record<keyof typeof rhythmStages, string>>
