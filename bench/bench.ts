import { printFigure, printHeading } from './figure.ts'
import { fitImportFigure } from './fit-import.ts'
import { rideNumbersFigure } from './ride-numbers.ts'
import { rideSecondFigure } from './ride-second.ts'

printHeading()
for (const figure of [rideNumbersFigure, fitImportFigure, rideSecondFigure]) printFigure(await figure())
