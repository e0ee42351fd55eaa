import { VisuallyHidden } from '../../kit/VisuallyHidden.tsx'

/** A dash where there is nothing to show, which is read out in words. */
export function NoValue({ words = 'none' }: { readonly words?: string }) {
  return (
    <>
      <span aria-hidden="true">—</span>
      <VisuallyHidden>{words}</VisuallyHidden>
    </>
  )
}
