import { useObservableValue } from '../../../kit/hooks/use-observable-value.ts'
import { LinkButton } from '../../../kit/LinkButton.tsx'
import { usePlatform } from '../../../parts/services/use-platform.tsx'

interface FtpGoalNoteProps {
  readonly ftp: number
  readonly onChangeGoal: () => void
}

/** For a rider who has the FTP already that they set out to reach. */
export function FtpGoalNote({ ftp, onChangeGoal }: FtpGoalNoteProps) {
  const { main } = useObservableValue(usePlatform().goals.year)
  if (main?.metric !== 'ftp' || main.targetValue === undefined || main.targetValue > ftp) return null
  return (
    <p role="status">
      Your goal is an FTP of {main.targetValue}&nbsp;W, so you’re there already.{' '}
      <LinkButton onClick={onChangeGoal}>Change goal</LinkButton>
    </p>
  )
}
