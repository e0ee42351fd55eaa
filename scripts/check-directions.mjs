import { readdir, readFile } from 'node:fs/promises'
import { dirname, join, normalize, relative, sep } from 'node:path'
import { parseSync } from 'rolldown/utils'
import { root } from './run.mjs'

/** What each folder may import besides itself. The longest name that fits a file counts. */
const mayImport = {
  'core/base': [],
  'core/training': ['core/base', 'core/contract', 'core/devices'],
  'core/workouts': ['core/base', 'core/contract', 'core/training'],
  // the rules give facts; `core/words` makes sentences of them
  'core/schedule': ['core/base', 'core/contract', 'core/training', 'core/workouts'],
  core: [],
  ble: ['core', 'account/database'],
  account: ['core'],
  'desktop/shell': ['core/base'],
  desktop: ['account', 'core'],
  platform: ['core'],
  'ui/kit': ['core/base'],
  'ui/parts': ['ui/kit', 'platform', 'core'],
  'ui/screens': ['ui/parts', 'ui/kit', 'platform', 'core'],
  'ui/shell': ['ui', 'platform', 'core'],
  seeds: ['core'],
}

const isTest = (file) => /\.test\.tsx?$|\/testing\/|-fixtures?\.tsx?$/.test(file)
const isInside = (file, folder) => file === folder || file.startsWith(`${folder}/`)
const folderOf = (file) =>
  Object.keys(mayImport)
    .filter((folder) => isInside(file, folder))
    .sort((a, b) => b.length - a.length)[0]

const topFolders = [...new Set(Object.keys(mayImport).map((folder) => folder.split('/')[0]))]
const files = (await Promise.all(topFolders.map(sourcesIn))).flat().filter((file) => !isTest(file))
const faults = (await Promise.all(files.map(faultsOf))).flat()

for (const fault of faults) console.error(fault)
console.log(`Import directions: ${files.length} files, ${faults.length} faults`)
process.exitCode = faults.length > 0 ? 1 : 0

async function sourcesIn(folder) {
  const names = await readdir(join(root, folder), { recursive: true })
  return names.filter((name) => /\.tsx?$/.test(name)).map((name) => `${folder}/${name.split(sep).join('/')}`)
}

async function faultsOf(file) {
  const from = folderOf(file)
  return (await importsOf(file)).flatMap((name) => {
    const fault = name.startsWith(`#${file.split('/')[0]}/`)
      ? 'inside a folder imports are relative'
      : faultIn(file, from, placeOf(file, name))
    return fault ? [`${file} imports ${name}: ${fault}`] : []
  })
}

function faultIn(file, from, imported) {
  if (imported.startsWith('node:') && isInside(file, 'core'))
    return 'core runs in every process, also in the page'
  const to = folderOf(imported)
  if (!to) return undefined
  const allowed = [from, ...mayImport[from]]
  if (!allowed.some((folder) => isInside(imported, folder))) return `${from} may import ${allowed.join(', ')}`
  const [family, other] = [file, imported].map((path) => path.split('/')[2])
  const isOtherFamily = to === 'ui/screens' && (from !== to || family !== other)
  if (isOtherFamily && imported !== `ui/screens/${other}/index.ts`) {
    return `screens of another family come from ui/screens/${other}/index.ts`
  }
  return undefined
}

async function importsOf(file) {
  const { module } = parseSync(file, await readFile(join(root, file), 'utf8'))
  const statics = module.staticImports.map(({ moduleRequest }) => moduleRequest.value)
  const exported = module.staticExports.flatMap(({ entries }) =>
    entries.flatMap(({ moduleRequest }) => (moduleRequest ? [moduleRequest.value] : [])),
  )
  return [...new Set([...statics, ...exported])]
}

/** Every import names its file in full, so its place follows from the text alone. Packages stay as they are. */
function placeOf(file, name) {
  if (name.startsWith('#')) return name.slice(1)
  if (!name.startsWith('.')) return name
  return relative(root, normalize(join(root, dirname(file), name)))
    .split(sep)
    .join('/')
}
