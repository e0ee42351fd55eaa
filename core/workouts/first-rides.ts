/** The library's easy, steady rides for a first time on the trainer. */
export const firstRideNames = { half: 'Light Dusting', long: 'Dusting the Shelves' } as const
