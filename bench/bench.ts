import { startApp } from '../e2e/harness.ts'
import { type Figure, printFigure, printHeading } from './figure.ts'
import { fitImportFigure } from './fit-import.ts'
import { addRides } from './history.ts'
import { hourRideFigures } from './hour-ride.ts'
import { listFigures } from './lists.ts'
import { loopHoldsFigure } from './loop-holds.ts'
import { pageCallFigures } from './page-calls.ts'
import { rideNumbersFigure } from './ride-numbers.ts'
import { rideSaveFigures } from './ride-save.ts'
import { rideSecondFigure } from './ride-second.ts'
import { createRider, libraryFills } from './rider.ts'
import { startFigures } from './start.ts'

const show = (...figures: readonly Figure[]) => {
  for (const figure of figures) printFigure(figure)
}

printHeading()
const rider = await createRider(libraryFills)
try {
  await rider.change((db) => addRides(db, 2_000))
  show(...(await startFigures(rider)))

  const { page, stop } = await startApp({ userData: rider.userData })
  show(...(await pageCallFigures(page)))
  show(await rideSecondFigure())
  show(...(await rideSaveFigures(rider, page)))
  await stop()

  show(await rideNumbersFigure(), await fitImportFigure())
  show(...(await listFigures(rider)))
} finally {
  await rider.remove()
}
show(await loopHoldsFigure())
show(...(await hourRideFigures()))
