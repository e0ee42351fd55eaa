const importSourceNames: ReadonlyMap<unknown, string> = new Map([
  ['trainerroad', 'TrainerRoad'],
  ['zwift', 'Zwift'],
  ['wahoo', 'Wahoo'],
])

/** The app that numbers were taken from, as far as one is told about them by name. */
export function importSourceName(source: unknown): string {
  return importSourceNames.get(source) ?? 'Your other app'
}
