/** The apps that the rider is told about by name. */
export const importSourceNames: ReadonlyMap<unknown, string> = new Map([
  ['trainerroad', 'TrainerRoad'],
  ['zwift', 'Zwift'],
  ['wahoo', 'Wahoo'],
])

/** The app that numbers were taken from. */
export function importSourceName(source: unknown): string {
  return importSourceNames.get(source) ?? 'Your other app'
}
