import { printFigure, printHeading } from './figure.ts'
import { addRides } from './history.ts'
import { createRider, libraryFills } from './rider.ts'
import { startFigures } from './start.ts'

printHeading()
const rider = await createRider(libraryFills)
try {
  await rider.change((db) => addRides(db, 2_000))
  for (const figure of await startFigures(rider)) printFigure(figure)
} finally {
  await rider.remove()
}
