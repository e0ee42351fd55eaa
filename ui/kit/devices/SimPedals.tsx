import { useObservableValue } from '../hooks/use-observable-value.ts'
import { useRidingPlatform } from '../hooks/use-platform.tsx'
import { useWindowMode } from '../hooks/use-window-mode.ts'
import { useOperations } from '../operations/use-operations.ts'
import { SimPedalsPanel } from './SimPedalsPanel.tsx'

/** The pedals of a simulated trainer; nothing where the devices are real. */
export function SimPedals(props: { readonly docked?: boolean; readonly defaultOpen?: boolean }) {
  const { devices } = useRidingPlatform()
  const pedaling = useObservableValue(devices.simulatedPedaling)
  const compact = useWindowMode() === 'minimal'
  const operations = useOperations()
  if (!pedaling) return null
  return (
    <SimPedalsPanel
      {...props}
      compact={compact}
      cadenceRpm={pedaling.cadenceRpm}
      error={operations.errorOf('cadence')}
      onDismissError={() => operations.dismiss('cadence')}
      onSetCadence={(rpm) =>
        operations.run(
          { key: 'cadence', operation: 'setSimulatedCadence', failure: "Couldn't set the cadence" },
          () => devices.setSimulatedCadence(rpm),
        )
      }
    />
  )
}
