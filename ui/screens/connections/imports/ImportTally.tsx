import type { FinishedSiteImport } from '#core/contract/records/session-state.ts'
import { Disclosure } from '../../../kit/Disclosure.tsx'
import { ListRow } from '../../../kit/list/ListRow.tsx'
import { ListRows } from '../../../kit/list/ListRows.tsx'
import { Text } from '../../../kit/Text.tsx'
import { ridesAddedWords, ridesWords } from './import-words.ts'
import { Tally } from './Tally.tsx'

interface ImportTallyProps {
  readonly status: Extract<FinishedSiteImport, { readonly state: 'ready' }>
}

/** What an import brought, ride by ride where one could not be read. */
export function ImportTally({ status: { added, failed } }: ImportTallyProps) {
  return (
    <>
      <Tally
        counts={[
          [ridesAddedWords(added), added],
          ...(failed.length > 0 ? [['couldn’t be read', failed.length] as const] : []),
        ]}
      />
      {failed.length > 0 && (
        <Disclosure summary={`${ridesWords(failed.length)} couldn’t be read`} track="unread-rides">
          <ListRows density="compact">
            {failed.map(({ label, reason }, index) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: two rides may be named and fail alike
              <ListRow key={index}>
                <Text size="small">{label}</Text>
                <Text size="small" tone="quiet">
                  {reason}
                </Text>
              </ListRow>
            ))}
          </ListRows>
        </Disclosure>
      )}
    </>
  )
}
