import { useObservableValue } from '../../kit/hooks/use-observable-value.ts'
import { useOperations } from '../../kit/operations/use-operations.ts'
import { useRidingPlatform } from '../services/use-platform.tsx'
import { useWindowMode } from '../services/use-window-mode.ts'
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
          { key: 'cadence', operation: 'setSimulatedCadence', failure: 'Couldn’t set the cadence' },
          () => devices.setSimulatedCadence(rpm),
        )
      }
    />
  )
}
