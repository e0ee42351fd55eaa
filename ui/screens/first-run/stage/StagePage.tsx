import { createContext, type ReactNode, useContext, useState } from 'react'
import { createPortal } from 'react-dom'
import { classes } from '../../../kit/classes.ts'
import { YouSaidMark } from '../../../parts/marks/YouSaidMark.tsx'
import { LogoMark } from '../../../parts/theme/LogoMark.tsx'
import styles from './StagePage.module.css'
import { useStageLook } from './stage-look.ts'

interface StagePageProps {
  /** What the rider has settled so far, for the classic look's header. */
  readonly carry?: string | undefined
  /** In the middle of a classic page. */
  readonly centered?: boolean
  /** Drawn beside the answers; only the stage has room for it. */
  readonly picture?: ReactNode
  readonly wash?: 'cool' | 'warm' | 'dusk'
  /** The picture says more than the words: it is read out, and stays in a narrow window. */
  readonly pictureIsContent?: boolean
  /** The step needs all of the card, and has no picture. */
  readonly wide?: boolean
  readonly children: ReactNode
}

/** One step of the first run: its words and answers, and on the stage a picture beside them. */
export function StagePage(props: StagePageProps) {
  return useStageLook().look === 'stage' ? <StageSides {...props} /> : <ClassicPage {...props} />
}

function ClassicPage({ carry, centered, children }: StagePageProps) {
  const { notice } = useStageLook()
  return (
    <main className={styles.classic} aria-label="Getting started">
      <header className={styles.header}>
        <LogoMark className={styles.logo} />
        {carry && <YouSaidMark>{carry}</YouSaidMark>}
      </header>
      <div className={classes(styles.column, centered && styles.centered)}>
        {notice}
        {children}
      </div>
    </main>
  )
}

interface Slots {
  readonly back: HTMLElement | null
  readonly picture: HTMLElement | null
}

const SlotsContext = createContext<Slots>({ back: null, picture: null })

function StageSides(props: StagePageProps) {
  const { picture, wash = 'cool', pictureIsContent = false, wide = false, children } = props
  const { notice, moved } = useStageLook()
  const [back, setBack] = useState<HTMLElement | null>(null)
  const [pictureSide, setPictureSide] = useState<HTMLElement | null>(null)
  return (
    <SlotsContext value={{ back, picture: pictureSide }}>
      <div
        className={classes(styles.sides, wide && styles.wide)}
        data-wash={wide ? undefined : wash}
        data-moved={moved || undefined}
      >
        <div className={styles.answers}>
          {!wide && <div ref={setBack} className={styles.back} />}
          {notice}
          {children}
        </div>
        {!wide && (
          <div
            ref={setPictureSide}
            className={styles.picture}
            data-content={pictureIsContent || undefined}
            aria-hidden={!pictureIsContent}
          >
            {picture}
          </div>
        )}
      </div>
    </SlotsContext>
  )
}

/** Draws into the picture side from within a step; nothing where there is none. */
export function PictureSlot({ children }: { readonly children: ReactNode }) {
  const { picture } = useContext(SlotsContext)
  return picture && createPortal(children, picture)
}

/** Draws above the step's words. */
export function BackSlot({ children }: { readonly children: ReactNode }) {
  const { back } = useContext(SlotsContext)
  return back && createPortal(children, back)
}
