import type { ReactNode } from 'react'
import { Stack } from '../../kit/Layout.tsx'
import { Surface } from '../../kit/Surface.tsx'

export function Section({ title, children }: { readonly title: string; readonly children: ReactNode }) {
  return (
    <Surface as="section" title={title}>
      <Stack gap={4}>{children}</Stack>
    </Surface>
  )
}
