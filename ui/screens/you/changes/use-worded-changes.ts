import { useMemo } from 'react'
import { weightWords } from '#core/words/measures.ts'
import { useToday } from '../../../kit/hooks/use-clock.tsx'
import { useUnits } from '../../../parts/services/use-units.ts'
import type { ChangeLogEntry } from './change-log-entry.ts'
import { describeChange } from './describe-change.ts'
import type { ChangesRead } from './use-changes-list.ts'

/** The changes that there are words for, in the rider's units. */
export function useWordedChanges(read: ChangesRead): readonly ChangeLogEntry[] {
  const today = useToday()
  const { weightUnit } = useUnits()
  return useMemo(() => {
    if (read.state !== 'read') return []
    const weight = (kilograms: number) => weightWords(kilograms, weightUnit)
    return read.entries.flatMap((record) => describeChange(record, today, weight) ?? [])
  }, [read, today, weightUnit])
}
