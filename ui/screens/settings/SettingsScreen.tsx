import { useId } from 'react'
import { Columns } from '../../kit/Columns.tsx'
import { useObservableValue } from '../../kit/hooks/use-observable-value.ts'
import { LoadingLine } from '../../kit/LoadingLine.tsx'
import { Screen } from '../../kit/Screen.tsx'
import { supportsRiding, usePlatform } from '../../parts/services/use-platform.tsx'
import { SignInButton } from '../../parts/sign-in/SignInButton.tsx'
import { AboutSection } from './AboutSection.tsx'
import { AccountSection } from './AccountSection.tsx'
import { ControllerButtonsSection } from './ControllerButtonsSection.tsx'
import { CrashTest } from './CrashTest.tsx'
import { GearingSection } from './GearingSection.tsx'
import { PlansSection } from './PlansSection.tsx'
import { ReportProblemButton } from './problem-report/ReportProblemButton.tsx'
import { RideSection } from './RideSection.tsx'
import styles from './SettingsScreen.module.css'
import { SignOutSection } from './SignOutSection.tsx'
import { UnitsSection } from './UnitsSection.tsx'

interface SettingsScreenProps {
  /** During a ride: only what matters there. */
  readonly inDialog?: boolean
  /** Opens the dialog about changes without asking at once. */
  readonly openPlanChanges?: boolean
}

export function SettingsScreen({ inDialog = false, openPlanChanges = false }: SettingsScreenProps) {
  const titleId = useId()
  const services = usePlatform()
  const isLoaded = useObservableValue(services.athlete.loaded)

  const loading = <LoadingLine>Loading your settings…</LoadingLine>
  const canRide = supportsRiding(services)
  if (inDialog) {
    return (
      <div className={styles.inDialog}>
        {isLoaded ? (
          <>
            {canRide && (
              <>
                <RideSection />
                <ShiftingSections />
              </>
            )}
            <SupportRow />
          </>
        ) : (
          loading
        )}
      </div>
    )
  }
  return (
    <Screen
      titleId={titleId}
      title="Settings"
      actions={
        <>
          <SignInButton />
          <SignOutSection />
        </>
      }
    >
      {isLoaded ? (
        <Columns
          first={
            <>
              <UnitsSection />
              {canRide && <RideSection />}
              <PlansSection openPlanChanges={openPlanChanges} />
            </>
          }
          second={
            <>
              {canRide && <ShiftingSections />}
              <AccountSection />
              <AboutSection />
              <SupportRow />
            </>
          }
        />
      ) : (
        loading
      )}
      <CrashTest />
    </Screen>
  )
}

function ShiftingSections() {
  return (
    <>
      <GearingSection />
      <ControllerButtonsSection />
    </>
  )
}

function SupportRow() {
  return (
    <div>
      <ReportProblemButton where="settings" />
    </div>
  )
}
