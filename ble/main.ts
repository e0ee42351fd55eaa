import { describeFailure } from '#core/base/failure.ts'
import { watchCrashes } from './crash-watch.ts'
import { postToParent, runBleProcess } from './run-ble-process.ts'

watchCrashes(process, postToParent, 'The Bluetooth process failed with no message')

runBleProcess().catch((error: unknown) => {
  console.error('[ble-process] failed to start:', error)
  const crash = describeFailure(error, 'The Bluetooth process failed to start')
  postToParent({ type: 'bleCrash', name: 'crash', crash })
  process.exit(1)
})
