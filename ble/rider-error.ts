/** Says what is wrong in a sentence for the rider. What else fails, such as the computer's Bluetooth, speaks to the log. */
export class RiderError extends Error {
  override readonly name: string = 'RiderError'
}
