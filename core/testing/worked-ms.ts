/** How long this process has worked so far, for tests of speed: other programs on the computer don't count. */
export function workedMs(): number {
  const { user, system } = process.cpuUsage()
  return (user + system) / 1000
}
