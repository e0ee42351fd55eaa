export interface CueOverlay {
  show(text: string): void
  hide(): void
}

const fadeMs = 250

/** Over the part of the page that gives way to it, where there is one: never over what the rider needs. */
const boxStyle = `
  position: fixed; position-anchor: --ride-cue; inset: 0 anchor(right, 5%) 0 anchor(left, 5%); z-index: 2147483647;
  width: fit-content; height: fit-content; max-width: 100%; max-height: calc(2.4em + 16px); margin: auto;
  padding: 8px 24px; box-sizing: border-box; overflow: hidden; border-radius: 16px;
  color: #fff; background: rgb(40 42 47 / 94%); font: 600 clamp(20px, 2.6vw, 36px) / 1.2 var(--font, system-ui); text-align: center;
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
