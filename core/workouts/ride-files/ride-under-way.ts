/** Zwift writes the ride under way into a file of its own, and gives it its name when it is over. */
export function isRideUnderWay(fileName: string): boolean {
  return fileName.toLowerCase() === 'inprogressactivity.fit'
}
