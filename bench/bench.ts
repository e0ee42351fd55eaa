import { type Figure, printFigure, printHeading } from './figure.ts'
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
import { createRider, libraryFills, withApp } from './rider.ts'
import { startFigures } from './start.ts'

const show = (...figures: readonly Figure[]) => {
  for (const figure of figures) printFigure(figure)
}

printHeading()
const rider = await createRider(libraryFills)
try {
  await rider.change((db) => addRides(db, 2_000))
  show(...(await startFigures(rider)))

  await withApp({ userData: rider.userData }, async ({ page }) => {
    show(...(await pageCallFigures(page)))
    show(...(await rideSaveFigures(rider, page)))
  })
  show(await rideSecondFigure(), await rideNumbersFigure(), await fitImportFigure())
  show(...(await nightsFigures(rider)))
  show(...(await listFigures(rider)))
} finally {
  await rider.remove()
}
show(await loopHoldsFigure())
show(...(await hourRideFigures()))
