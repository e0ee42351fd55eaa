import { useToday } from '../../../kit/hooks/use-clock.tsx'
import { usePlatform } from '../../../parts/services/use-platform.tsx'
import { useUnits } from '../../../parts/services/use-units.ts'
import { deviceWord } from '../../../parts/sign-in/device-word.ts'
import type { ImportReader } from './import-words.ts'

/** What the words about an import need to know of the rider. */
export function useImportReader(): ImportReader {
  const { info } = usePlatform()
  const { clock } = useUnits()
  const today = useToday()
  return { today, clock, device: deviceWord(info) }
}
