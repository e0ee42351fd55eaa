import styles from './Paragraphs.module.css'

/** A text as its writer divided it, by blank lines. */
export function Paragraphs({ text }: { readonly text: string }) {
  const blocks = text.split(/\n\s*\n/).filter((block) => block.trim() !== '')
  return blocks.map((block, index) => (
    // biome-ignore lint/suspicious/noArrayIndexKey: the blocks of one text never move
    <p key={index} className={styles.paragraph}>
      {block}
    </p>
  ))
}
