import { type ReactNode, useState } from 'react'
import { Button, type ButtonProps } from '../../../kit/Button.tsx'
import { useActionRecorder } from '../../../kit/usage/use-recorders.ts'
import { usePlatform } from '../../../parts/services/use-platform.tsx'
import { ProblemReportDialog, type ProblemReportDialogProps } from './ProblemReportDialog.tsx'
import { reportWords } from './report-words.ts'

type ReportProblemButtonProps = Pick<ProblemReportDialogProps, 'where' | 'ride'> &
  Pick<ButtonProps, 'variant' | 'size'> & {
    readonly describedBy?: string
    /** Makes it a plain button, styled by that class. */
    readonly linkClassName?: string | undefined
    readonly icon?: ReactNode
    /** For a caller that draws the dialog itself, since it outlives the button. */
    readonly onOpen?: () => void
  }

export function ReportProblemButton(props: ReportProblemButtonProps) {
  const { where, ride, variant, size, describedBy, linkClassName, icon, onOpen } = props
  const { support } = usePlatform()
  const recordAction = useActionRecorder()
  const [isOpen, setIsOpen] = useState(false)
  if (!support) return null

  const shared = {
    'aria-describedby': describedBy,
    'data-track': 'report-problem',
    onClick() {
      recordAction('problem.opened', { where })
      if (onOpen) onOpen()
      else setIsOpen(true)
    },
  }
  const content = (
    <>
      {icon}
      {reportWords(where).title}
    </>
  )
  return (
    <>
      {linkClassName ? (
        <button type="button" className={linkClassName} {...shared}>
          {content}
        </button>
      ) : (
        <Button variant={variant} size={size} {...shared}>
          {content}
        </Button>
      )}
      {isOpen && (
        <ProblemReportDialog where={where} {...(ride ? { ride } : {})} onClose={() => setIsOpen(false)} />
      )}
    </>
  )
}
