import type { ComponentType } from 'react'
import type { StepName } from '../flow/step-order.ts'
import type { FirstRunStepProps } from '../flow/step-props.ts'
import { HeadingStep } from './HeadingStep.tsx'

/**
 * The screen of each step, one line each. It draws its own `StagePage`, and asks `useStageLook()` where the two
 * looks differ. Their order is in `flow/step-order.ts`.
 */
export const stepScreens: Readonly<Record<StepName, ComponentType<FirstRunStepProps>>> = {
  welcome: HeadingStep,
  intro: HeadingStep,
  open: HeadingStep,
  trainer: HeadingStep,
  check: HeadingStep,
  goal: HeadingStep,
  days: HeadingStep,
  doors: HeadingStep,
  firstRide: HeadingStep,
  afterRide: HeadingStep,
  week: HeadingStep,
  account: HeadingStep,
  strava: HeadingStep,
  ready: HeadingStep,
}
