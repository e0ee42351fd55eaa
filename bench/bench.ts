import { editorFigures } from './editor.ts'
import { type Figure, printFigure, printHeading } from './figure.ts'
import { firstProposalFigure } from './first-proposal.ts'
import { fitImportFigure } from './fit-import.ts'
import { addRides } from './history.ts'
import { hourRideFigures } from './hour-ride.ts'
import { listFigures } from './lists.ts'
import { loopHoldsFigure } from './loop-holds.ts'
import { nightsFigures } from './nights.ts'
import { pageCallFigures } from './page-calls.ts'
import { rideNumbersFigure } from './ride-numbers.ts'
import { rideSaveFigures } from './ride-save.ts'
import { rideSecondFigure } from './ride-second.ts'
import { createRider, libraryFills, type Rider } from './rider.ts'
import { startFigures } from './start.ts'
import { syncInRideFigures } from './sync-in-ride.ts'
import { visitFigures } from './visits.ts'

type Measurement = (rider: Rider) => Promise<Figure | readonly Figure[]>

/** In this order: some add to what the rider has. `npm run bench -- start nights` runs these two alone. */
const measurements: Readonly<Record<string, Measurement>> = {
  start: startFigures,
  calls: pageCallFigures,
  visits: visitFigures,
  save: rideSaveFigures,
  second: rideSecondFigure,
  numbers: rideNumbersFigure,
  import: fitImportFigure,
  nights: nightsFigures,
  editor: editorFigures,
  proposal: firstProposalFigure,
  lists: listFigures,
  sync: syncInRideFigures,
  holds: loopHoldsFigure,
  memory: hourRideFigures,
}

const wanted = process.argv.slice(2)
const unknown = wanted.filter((name) => !Object.hasOwn(measurements, name))
if (unknown.length > 0) {
  console.error(
    `There is no measurement ${unknown.join(', ')}, only ${Object.keys(measurements).join(', ')}.`,
  )
  process.exit(1)
}

printHeading()
const rider = await createRider(libraryFills)
try {
  await rider.change((db) => addRides(db, 2_000))
  for (const [name, measure] of Object.entries(measurements)) {
    if (wanted.length > 0 && !wanted.includes(name)) continue
    try {
      for (const figure of [await measure(rider)].flat()) printFigure(figure)
    } catch (error) {
      console.error(`${name} could not be measured.`, error)
      process.exitCode = 1
    }
  }
} finally {
  await rider.remove()
}
