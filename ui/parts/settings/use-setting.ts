import { useEffect } from 'react'
import type { Setting } from '#core/contract/settings/setting.ts'
import { capitalize } from '#core/words/phrases.ts'
import type { SettingCell } from '#platform/setting-cells.ts'
import { useObservableValue } from '../../kit/hooks/use-observable-value.ts'
import { type OperationRunner, useOperations } from '../../kit/operations/use-operations.ts'
import { usePlatform } from '../services/use-platform.tsx'
import { saveFailure } from './SaveFailure.tsx'

interface SettingState<T> {
  /** The default until it is read, and where it can't be. */
  readonly value: T
  readonly loaded: boolean
  /** Not read yet, or being saved. */
  readonly pending: boolean
  /** For `SaveFailure`: why the last change was not kept. */
  readonly error: string | undefined
  /** The value holds everywhere at once. Answers whether it was kept; otherwise the one before holds again. */
  save(value: T): Promise<boolean>
  readonly remember: SettingCell<T>['remember']
}

/** Settings that are shown as one share a runner, and with it what is pending and what failed. */
export function useSetting<T>(setting: Setting<T>, shared?: OperationRunner): SettingState<T> {
  const own = useOperations()
  const { run, isPending, errorOf } = shared ?? own
  const cell = usePlatform().storage.cell(setting)
  const value = useObservableValue(cell)
  const loaded = useObservableValue(cell.loaded)
  const [, name = ''] = setting.key.split('.')
  useEffect(() => {
    const spec = { key: 'read', operation: `read${capitalize(name)}`, failure: 'Couldn’t load the setting' }
    void run(spec, cell.refresh)
  }, [run, cell, name])
  return {
    value,
    loaded,
    pending: !loaded || isPending('save'),
    error: errorOf('save'),
    async save(next) {
      const spec = { key: 'save', operation: `save${capitalize(name)}`, failure: saveFailure }
      return (await run(spec, () => cell.save(next))).ok
    },
    remember: cell.remember,
  }
}
