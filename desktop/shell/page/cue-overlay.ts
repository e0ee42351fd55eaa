export interface CueOverlay {
  show(text: string): void
  hide(): void
}

const fadeMs = 250

/**
 * Over the part of the page that gives way to it, where there is one, and there over what comes last. Its borders
 * cover what the last line cuts off.
 */
const boxStyle = `
  position: fixed; position-anchor: --ride-cue; inset: 0 anchor(right, 5%) 0 anchor(left, 5%); z-index: 2147483647;
  width: fit-content; height: fit-content; max-width: 100%; margin: auto 0 auto auto; padding: 0 20px;
  box-sizing: border-box; display: -webkit-box; -webkit-box-orient: vertical; -webkit-line-clamp: 3; overflow: hidden;
  border: solid #282a2f; border-width: 8px 0; border-radius: 16px; color: #fff; background: #282a2f;
  font: 600 clamp(16px, 2.1vw, 28px) / 1.2 var(--font, system-ui); text-align: center; text-wrap: balance;
  pointer-events: none; opacity: 0; transform: translateY(6px);
`

/** One short text in large letters over the ride, which lets every click pass through. */
export function createCueOverlay(target: Window): CueOverlay {
  const box = target.document.createElement('div')
  box.setAttribute('role', 'status')
  box.style.cssText = boxStyle
  if (!target.matchMedia('(prefers-reduced-motion: reduce)').matches) {
    box.style.transition = `opacity ${fadeMs}ms ease-out, transform ${fadeMs}ms ease-out`
  }
  target.document.body.append(box)

  const setShown = (isShown: boolean) => {
    box.style.opacity = isShown ? '1' : '0'
    box.style.transform = isShown ? 'none' : 'translateY(6px)'
  }
  return {
    show(text) {
      box.textContent = text
      setShown(true)
    },
    hide: () => setShown(false),
  }
}
