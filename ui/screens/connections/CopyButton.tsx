import { Check, Copy } from 'lucide-react'
import { useEffect, useState } from 'react'
import { Button } from '../../kit/Button.tsx'
import { useClock } from '../../kit/hooks/use-clock.tsx'

const copiedMs = 2_000

/** Puts the text on the clipboard, and says for a moment that it is there. */
export function CopyButton({ text, label }: { readonly text: string; readonly label: string }) {
  const { scheduler } = useClock()
  const [copied, setCopied] = useState(0)
  useEffect(
    () => (copied > 0 ? scheduler.after(copiedMs, () => setCopied(0)) : undefined),
    [copied, scheduler],
  )
  return (
    <Button
      onClick={() => {
        // a browser that refuses leaves the text to be selected
        navigator.clipboard.writeText(text).then(
          () => setCopied((times) => times + 1),
          () => {},
        )
      }}
    >
      {copied > 0 ? <Check size={16} aria-hidden="true" /> : <Copy size={16} aria-hidden="true" />}
      <span aria-live="polite">{copied > 0 ? 'Copied' : label}</span>
    </Button>
  )
}
