import { useId } from 'react'
import { Button } from '../../kit/Button.tsx'
import { Stack } from '../../kit/Layout.tsx'
import { Surface } from '../../kit/Surface.tsx'
import { Text } from '../../kit/Text.tsx'
import { useWay } from '../../parts/way/way.ts'

export function AboutSection() {
  const id = useId()
  const openHowItWorks = useWay().to({ screen: 'howItWorks' })
  if (!openHowItWorks) return null
  return (
    <Surface as="section" title="About Ormelo" titleId={`${id}title`}>
      <Stack gap={4}>
        <Text tone="quiet">
          How Ormelo measures you, plans your rides and suggests changes, and the studies behind it.
        </Text>
        <div>
          <Button id={`${id}open`} aria-labelledby={`${id}open ${id}title`} onClick={openHowItWorks}>
            How Ormelo works ›
          </Button>
        </div>
      </Stack>
    </Surface>
  )
}
