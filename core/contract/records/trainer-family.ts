const families = [
  ['wahoo-kickr', /kickr/i],
  ['zwift-hub', /zwift/i],
  ['tacx', /tacx|\b(?:neo|flux)\b/i],
  ['elite-justo', /justo|square/i],
  ['elite-suito', /suito/i],
  ['decathlon', /decathlon|van ?rysel|\bd[15]00\b/i],
  ['thinkrider', /think ?rider|\bthink\b/i],
] as const

export type TrainerFamily = (typeof families)[number][0] | 'other'

/** The kind of a smart trainer, by the names that it gives itself. */
export function trainerFamilyOf(trainer: {
  readonly manufacturer?: string | undefined
  readonly model?: string | undefined
  readonly name?: string | undefined
}): TrainerFamily {
  const names = [trainer.manufacturer, trainer.model, trainer.name].filter(Boolean).join(' ')
  return families.find(([, pattern]) => pattern.test(names))?.[0] ?? 'other'
}
