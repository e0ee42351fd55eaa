/** After "has an account": what signing in to it does with the data of a rider who had none. */
export function comesAlong(host: string): string {
  return `your rides, your own workouts and the devices paired with this ${host} join it. Your plan, goals and settings here give way to what your account holds.`
}
