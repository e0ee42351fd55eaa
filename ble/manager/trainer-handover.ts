import { errorMessage } from '../error-message.ts'
import type { DeviceLog } from './device-log.ts'
import type { DeviceNews } from './device-news.ts'
import type { DeviceRoster } from './device-roster.ts'
import type { DeviceRuntime } from './device-runtime.ts'
import type { RoleKeeper } from './role-keeper.ts'
import type { TrainerController } from './trainer-controller.ts'
import { isDrivable } from './trainer-state.ts'

interface TrainerHandoverOptions {
  readonly roster: DeviceRoster
  readonly controller: TrainerController
  readonly roles: RoleKeeper
  readonly log: DeviceLog
  readonly news: DeviceNews
}

/** Brings what the rider asked for to the trainer that has control now, and lets go of the one before. */
interface TrainerHandover {
  handOver(previous: DeviceRuntime | undefined, next: DeviceRuntime | undefined): void
  restore(runtime: DeviceRuntime): Promise<void>
}

export function createTrainerHandover(options: TrainerHandoverOptions): TrainerHandover {
  const { roster, controller, roles, log, news } = options
  const holder = () => roles.holder('trainerControl')

  const release = async (runtime: DeviceRuntime) => {
    await runtime.connecting?.promise.catch(() => undefined)
    if (!isDrivable(runtime) || holder() === runtime) return
    try {
      await runtime.driverSet?.trainer?.release()
    } catch (error) {
      log('could not release the previous trainer', { id: runtime.id, error: errorMessage(error) })
    }
  }
  const restore = async (runtime: DeviceRuntime) => {
    const { driverSet } = runtime
    if (!driverSet?.trainer || !isDrivable(runtime) || holder() !== runtime) return
    try {
      await controller.restore(driverSet.trainer)
    } catch (error) {
      if (runtime.state === 'connected' && runtime.driverSet === driverSet) {
        const reason = errorMessage(error)
        log('could not restore the trainer setting', { id: runtime.id, error: reason })
        roster.setState(
          runtime,
          'connected',
          `Connected, but your last trainer setting could not be restored: ${reason}`,
        )
      }
    }
    news.trainerChanged()
  }

  return {
    handOver(previous, next) {
      if (!next) controller.clearDesired()
      if (previous) void release(previous)
      if (next) void restore(next)
    },
    restore,
  }
}
