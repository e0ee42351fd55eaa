/** After "has an account": what signing in to it does with the data of a rider who had none. */
export function comesAlong(host: string): string {
  return `the rides on this ${host} join it. Everything else here gives way to what your account holds.`
}
