import { planCategoryWords } from '#core/words/plans.ts'
import { Chip } from '../../kit/Chip.tsx'

/** Where a plan stands in the library. */
export function CategoryChip({ path }: { readonly path: readonly string[] }) {
  return path.length > 0 && <Chip tone="muted">{planCategoryWords(path)}</Chip>
}
