/** The name of the folder that holds everything of one server: its host, and its port when it names one. */
export function serverFolderName(origin: string): string {
  if (!URL.canParse(origin)) throw new Error(`Not a server address: "${origin}"`)
  const { protocol, hostname, port } = new URL(origin)
  if (!/^https?:$/.test(protocol)) {
    throw new Error(`Not a server address: "${origin}" (it must start with http:// or https://)`)
  }
  const host = hostname.startsWith('[') ? expandIpv6Groups(hostname.slice(1, -1)).join('-') : hostname
  return port ? `${host}-${port}` : host
}

/** All eight groups: a colon can't stand in a folder name, and "::" would leave one out. */
function expandIpv6Groups(address: string): readonly string[] {
  const [before = [], after] = address.split('::').map((side) => (side ? side.split(':') : []))
  if (!after) return before
  return [...before, ...Array<string>(8 - before.length - after.length).fill('0'), ...after]
}
