import { gzipSync } from 'node:zlib'
import { expect, it } from 'vitest'
import { fitFile, zipFile } from '../testing/ride-files.ts'
import { openTestDatabase } from '../testing/test-database.ts'
import { readCsv } from './read-csv.ts'
import { bytesSource, readZip } from './read-zip.ts'
import { openRideImport } from './ride-import.ts'
import { importStravaArchive, isStravaArchive } from './strava-archive.ts'

const textOf = (bytes: Uint8Array) => new TextDecoder().decode(bytes)
const files = { 'a.txt': 'one '.repeat(100), 'ä/b.txt': 'two' }

it.each([
  ['plain', {}],
  ['with a comment', { comment: 'x'.repeat(1000) }],
  ['of more than 4 GB', { wide: true }],
])('reads an archive %s', async (_, options) => {
  const archive = await readZip(bytesSource(zipFile(files, options)))
  expect(archive.entries.map(({ name }) => name)).toEqual(Object.keys(files))
  for (const [name, text] of Object.entries(files)) {
    expect(textOf(await archive.read(archive.find(name)!))).toBe(text)
  }
})

it('says what is wrong with an archive', async () => {
  const whole = zipFile(files)
  const end = whole.length - 22
  const readAll = async (bytes: Uint8Array) => {
    const archive = await readZip(bytesSource(bytes))
    for (const entry of archive.entries) await archive.read(entry)
  }
  const cases: [Uint8Array, string][] = [
    [whole.slice(0, 10), 'Not a zip file.'],
    [whole.slice(0, -30), 'Not a zip file.'],
    [whole.with(end + 19, 0x7f), 'The zip file is cut short.'],
    [whole.with(end + 10, 3), 'A damaged zip directory.'],
    [whole.with(0, 0), 'A damaged entry: a.txt.'],
    [whole.with(35, 0xff), 'The file is damaged.'],
    [zipFile(files, { method: 12 }), 'a.txt is packed in a way Ormelo cannot read.'],
    [zipFile(files, { statedSize: 10 }), 'It unpacks to more than it should.'],
  ]
  for (const [bytes, message] of cases) await expect(readAll(bytes)).rejects.toThrow(message)
})

it.each([
  ['a,"b, ""c""\n",d\r\n , ,\nx\ry', [['a', 'b, "c"\n', 'd'], ['x'], ['y']]],
  [
    'a;b;c\n1,5;;"x',
    [
      ['a', 'b', 'c'],
      ['1,5', '', 'x'],
    ],
  ],
  [
    'a\tb\n"1\t2"\t3',
    [
      ['a', 'b'],
      ['1\t2', '3'],
    ],
  ],
])('reads the rows of %j', (text, rows) => {
  expect([...readCsv(text)]).toEqual(rows)
})

it.each([
  ['made to fill the memory', `Activity ID\n${','.repeat(40_000_000)}`, 'unpacks to more than it should'],
  ['of endless rows', 'Activity ID\n'.repeat(100_001), 'more activities than anybody has'],
  ['of endless cells', ','.repeat(10_001), 'too long'],
  ['that somebody changed', 'Number\n1\n2', 'choose the zip as Strava gave it'],
])('refuses an archive with a list %s', async (_, list, reason) => {
  const archive = await readZip(bytesSource(zipFile({ 'activities.csv': list, 'activities/1.fit': '' })))
  const session = openRideImport(await openTestDatabase(), { source: 'strava' })
  await expect(importStravaArchive(archive, session)).rejects.toThrow(reason)
})

const day = (number: number) => Date.UTC(2025, 2, number, 9)
const rideFile = (number: number, options: object = {}) => fitFile({ startedAt: day(number), ...options })
const english = 'Activity ID,Activity Date,Activity Name,Activity Type,Elapsed Time,Filename'
const german = 'Aktivitäts-ID,Aktivitätsdatum,Name der Aktivität,Aktivitätsart,Verstrichene Zeit,Dateiname'

it.each([
  ['in English', '', english, ['Virtual Ride', 'Run', 'E-Bike Ride']],
  [
    'in English, inside a folder',
    'export_1/',
    `\u{feff}${english.toLowerCase()}`,
    ['Virtual Ride', 'Run', 'E-Bike Ride'],
  ],
  ['in German', '', german, ['Virtuelle Radfahrt', 'Lauf', 'E-Bike-Fahrt']],
])('brings the rides of an archive in, %s', async (_, folder, header, [ride, run, eBikeRide]) => {
  const list = [
    header,
    `1,1 Mar 2025,"Hills, again",${ride},60,activities/1.fit.gz`,
    `2,2 Mar 2025,Jog,${run},60,activities/2.fit`,
    `3,3 Mar 2025,By hand,${ride},60,`,
    `4,4 Mar 2025,Lost,${ride},60,activities/4.fit`,
    `5,5 Mar 2025,Photo,${ride},60,activities/5.json`,
    `6,6 Mar 2025,Broken,${ride},60,activities/6.fit`,
    `7,1 Mar 2025,The same ride,${ride},60,activities/7.fit`,
    `8,8 Mar 2025,To the lake,${eBikeRide},60,activities/8.fit`,
  ]
  const archive = await readZip(
    bytesSource(
      zipFile({
        [`${folder}activities.csv`]: list.join('\n'),
        [`${folder}activities/1.fit.gz`]: gzipSync(rideFile(1)),
        [`${folder}activities/2.fit`]: rideFile(2, { sport: 'running' }),
        [`${folder}activities/6.fit`]: 'no ride',
        [`${folder}activities/7.fit`]: rideFile(1),
        [`${folder}activities/8.fit`]: rideFile(8, { sport: 'eBiking' }),
      }),
    ),
  )
  expect(isStravaArchive(archive)).toBe(true)
  const db = await openTestDatabase()
  const bringIn = () => importStravaArchive(archive, openRideImport(db, { source: 'strava' }))
  const counts = { activities: 8, notRides: 1, otherFormat: 1, noFile: 1 }
  const failed = [
    { label: '4 Mar 2025 Lost', reason: 'Its file is missing from the archive.' },
    { label: '6 Mar 2025 Broken', reason: 'This is not a FIT file.' },
  ]
  expect(await bringIn()).toEqual({ ...counts, added: 2, present: 1, failed })
  expect(await bringIn()).toEqual({ ...counts, added: 0, present: 3, failed })
  expect(await db.query('SELECT workout_name, source, source_id FROM ride')).toEqual([
    { workout_name: 'Hills, again', source: 'strava', source_id: '1' },
    { workout_name: 'To the lake', source: 'strava', source_id: '8' },
  ])
})
