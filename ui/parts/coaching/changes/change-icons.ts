import type { ShownKind } from '#core/words/changes/change-kinds.ts'
import type { IconName } from '../../../kit/Icon.tsx'

export const changeIcons: Readonly<Record<ShownKind, IconName>> = {
  moved: 'moved',
  shorter: 'shorter',
  swapped: 'swap',
  easier: 'easier',
  harder: 'harder',
  range: 'harder',
  other: 'check',
}
