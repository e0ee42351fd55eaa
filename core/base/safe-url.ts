const ownNames = ['localhost', '127.0.0.1', '[::1]']

/**
 * Nobody on the way can read or change what is asked there. Without its secure form an address counts on this computer
 * alone.
 */
export function isSafeUrl({ protocol, hostname }: URL): boolean {
  return protocol === 'https:' || (protocol === 'http:' && ownNames.includes(hostname))
}
