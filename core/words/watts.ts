import { roundToFive } from '../training/ftp/ftp-proposal.ts'

/** `240 to 260 W` */
export function wattRangeWords(low: number, high: number): string {
  return `${low} to ${high} W`
}

/** The power of an easy ride for a rider with this FTP. */
export function easyWattsWords(ftpWatts: number): string {
  return wattRangeWords(roundToFive(ftpWatts * 0.55), roundToFive(ftpWatts * 0.65))
}
