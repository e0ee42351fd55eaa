import { useState } from 'react'
import { Button } from '../../kit/Button.tsx'
import { Disclosure } from '../../kit/Disclosure.tsx'
import { Group } from '../../kit/Group.tsx'
import { Stack } from '../../kit/Layout.tsx'
import { Text } from '../../kit/Text.tsx'
import { LogoMark } from '../theme/LogoMark.tsx'
import styles from './Why.module.css'
import type { TryItExamples } from './why-model.ts'

export function TryIt({
  about,
  scenarios,
  defaultOpen = false,
}: TryItExamples & { readonly defaultOpen?: boolean }) {
  const [chosen, setChosen] = useState(0)
  if (scenarios.length === 0) return null
  return (
    <Disclosure summary="Try it" meta={`${about}; changes nothing`} defaultOpen={defaultOpen}>
      <Stack gap={3}>
        <Group aria-label="What if" className={styles.scenarios}>
          {scenarios.map((scenario, index) => (
            <Button
              key={scenario.if}
              aria-pressed={index === chosen}
              data-track="try-it-scenario"
              data-track-id={index}
              onClick={() => setChosen(index)}
            >
              {scenario.if}
            </Button>
          ))}
        </Group>
        <p aria-live="polite" className={styles.then}>
          <LogoMark className={styles.logo} />
          <span>{scenarios[chosen]?.then}</span>
        </p>
        <Text size="small" tone="soft">
          These examples leave your plan and numbers unchanged.
        </Text>
      </Stack>
    </Disclosure>
  )
}
