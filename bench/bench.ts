import { rm } from 'node:fs/promises'
import { type Figure, printFigure, printHeading } from './figure.ts'
import { fitImportFigure } from './fit-import.ts'
import { addRides } from './history.ts'
import { rideNumbersFigure } from './ride-numbers.ts'
import { rideSecondFigure } from './ride-second.ts'
import { createRider } from './rider.ts'
import { startFigures } from './start.ts'

const show = (figures: readonly Figure[]) => {
  for (const figure of figures) printFigure(figure)
}

printHeading()
const rider = await createRider()
try {
  await addRides(rider.databasePath, 2_000)
  show(await startFigures(rider))
  show([await rideSecondFigure(), await rideNumbersFigure(), await fitImportFigure()])
} finally {
  await rm(rider.userData, { recursive: true, force: true, maxRetries: 5 })
}
