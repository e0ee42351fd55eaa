import { createHash } from 'node:crypto'

export type RandomBytes = (size: number) => Uint8Array

/** Stays on this computer until the sign-in ends, so that nobody else can use its e-mail. */
export function newVerifier(random: RandomBytes): string {
  return Buffer.from(random(32)).toString('base64url')
}

/** What the server is told of the verifier before. */
export function challengeOfVerifier(verifier: string): string {
  return createHash('sha256').update(verifier).digest('base64url')
}
