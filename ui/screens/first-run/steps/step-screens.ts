import type { ComponentType } from 'react'
import { AfterRideStep } from '../after-ride/AfterRideStep.tsx'
import { DaysStep } from '../days/DaysStep.tsx'
import { FirstRideStep } from '../first-ride/FirstRideStep.tsx'
import { FirstWeekStep } from '../first-week/FirstWeekStep.tsx'
import type { StepName } from '../flow/step-order.ts'
import type { FirstRunStepProps } from '../flow/step-props.ts'
import { GoalStep } from '../goal/GoalStep.tsx'
import { StartingPointStep } from '../starting-point/StartingPointStep.tsx'
import { TrainerCheckStep } from '../trainer/TrainerCheckStep.tsx'
import { IntroStep } from '../trainer/TrainerIntro.tsx'
import { TrainerStep } from '../trainer/TrainerStep.tsx'
import { AccountStep } from './AccountStep.tsx'
import { HeadingStep } from './HeadingStep.tsx'
import { OpenStep } from './OpenStep.tsx'
import { StravaStep } from './StravaStep.tsx'
import { WelcomeStep } from './WelcomeStep.tsx'

/**
 * The screen of each step, one line each. It draws its own `StagePage`, and asks `useStageLook()` where the two
 * looks differ. Their order is in `flow/step-order.ts`.
 */
export const stepScreens: Readonly<Record<StepName, ComponentType<FirstRunStepProps>>> = {
  welcome: WelcomeStep,
  intro: IntroStep,
  open: OpenStep,
  trainer: TrainerStep,
  check: TrainerCheckStep,
  goal: GoalStep,
  days: DaysStep,
  doors: StartingPointStep,
  firstRide: FirstRideStep,
  afterRide: AfterRideStep,
  week: FirstWeekStep,
  account: AccountStep,
  strava: StravaStep,
  ready: HeadingStep,
}
