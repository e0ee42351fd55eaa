import styles from './LoopPicture.module.css'
import type { LoopStation } from './loop-stations.ts'

interface LoopPictureProps {
  /** What the loop goes round. */
  readonly goal: string
  readonly stations: readonly LoopStation[]
}

const [centreX, centreY, radius] = [220, 168, 106]
const lineHeight = 16
const hereMark = ' · you are here'

/** The loop as a picture. In a narrow window, and for who can't see it, the list says the same. */
export function LoopPicture({ goal, stations }: LoopPictureProps) {
  const [goalName, goalMore] = goal.split(', ')
  const degreesAt = (place: number) => -90 + (360 / stations.length) * place
  return (
    <div className={styles.loop}>
      <svg className={styles.picture} viewBox="-16 0 472 336" aria-hidden="true">
        <circle className={styles.ring} cx={centreX} cy={centreY} r={radius} />
        <text className={styles.goal} x={centreX} y={centreY + 6}>
          {goalName}
        </text>
        {goalMore && (
          <text className={styles.goalMore} x={centreX} y={centreY + 26}>
            {goalMore}
          </text>
        )}
        {stations.map((station, index) => (
          <Station key={station.name} station={station} degrees={degreesAt(index)} />
        ))}
        {stations.map(({ name }, index) => (
          <path
            key={name}
            className={styles.onward}
            d="m-4 -5 4 2 4 -2 -4 10z"
            transform={`rotate(${degreesAt(index + 0.5)} ${centreX} ${centreY}) translate(${centreX + radius} ${centreY})`}
          />
        ))}
      </svg>
      <ol className={styles.list} aria-label={`The loop round ${goal}`}>
        {stations.map(({ name, detail, isHere }) => (
          <li key={name} data-here={isHere || undefined}>
            <strong>
              {name}
              {isHere && hereMark}
            </strong>{' '}
            {detail}
          </li>
        ))}
        <li>Then back to {stations[0]?.name}.</li>
      </ol>
    </div>
  )
}

/** Between words, where a line is longer than there is room for. */
function brokenLine(line: string): readonly string[] {
  return line.match(/.{1,21}(?: |$)/g) ?? [line]
}

function Station({ station, degrees }: { readonly station: LoopStation; readonly degrees: number }) {
  const { name, detail, isHere } = station
  const angle = (degrees * Math.PI) / 180
  const [cos, sin] = [Math.cos(angle), Math.sin(angle)]
  const [x, y] = [centreX + radius * cos, centreY + radius * sin]
  const isBeside = Math.abs(cos) > 0.2
  // there is less room beside the ring than above and below it
  const lines = isBeside ? detail.split(/(?<=,) /).flatMap(brokenLine) : [detail]
  const side = cos > 0 ? 'start' : 'end'
  const wordsX = isBeside ? x + Math.sign(cos) * 16 : x
  const besideY = y + 4 - (lines.length * lineHeight) / 2
  const wordsY = isBeside ? besideY : sin < 0 ? y - 18 - lineHeight : y + 30
  return (
    <g data-here={isHere || undefined}>
      <circle className={styles.dot} cx={x} cy={y} r={isHere ? 8 : 5} />
      <text className={styles.words} textAnchor={isBeside ? side : 'middle'} y={wordsY}>
        <tspan className={styles.name} x={wordsX}>
          {name}
        </tspan>
        {isHere && <tspan>{hereMark}</tspan>}
        {lines.map((line) => (
          <tspan key={line} x={wordsX} dy={lineHeight}>
            {line}
          </tspan>
        ))}
      </text>
    </g>
  )
}
