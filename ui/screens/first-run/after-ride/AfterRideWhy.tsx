import { WhyDialog } from '../../../parts/why/WhyDialog.tsx'
import type { AfterRideCard } from './after-ride-state.ts'

interface AfterRideWhyProps {
  readonly card: Extract<AfterRideCard, { kind: 'offer' | 'checkFirst' | 'proposal' }>
  readonly onClose: () => void
}

/** Why the rider is asked after their first ride. */
export function AfterRideWhy({ card, onClose }: AfterRideWhyProps) {
  const { title, body } = whyOf(card)
  return (
    <WhyDialog title={title} onClose={onClose}>
      {body.map((text) => (
        <p key={text}>{text}</p>
      ))}
    </WhyDialog>
  )
}

function whyOf(card: AfterRideWhyProps['card']): { title: string; body: readonly string[] } {
  switch (card.kind) {
    case 'offer':
      return {
        title: 'Calibrating your trainer',
        body: [
          'Calibrating makes the power your trainer reads match what you push. It takes about a minute: you pedal up to speed, then stop. Doing it now, while the trainer is warm from your ride, gives the truest reading.',
        ],
      }
    case 'checkFirst':
      return {
        title: 'Why check the trainer first',
        body: [
          'A trainer that reads power wrong can make an easy ride feel hard. Calibrating rules that out before Ormelo suggests easier rides.',
          'It takes about a minute: you pedal up to speed, then stop.',
        ],
      }
    case 'proposal':
      return {
        title: 'Why start a little easier',
        body: [
          `You found an easy ride hard, so your FTP, the power you could hold for about an hour, may be lower than ${card.from} W. Ormelo works out the power for every ride from that number, so a lower one makes every ride a little easier.`,
          `Yes: Ormelo sets your rides from ${card.to} W. Not now: they stay at ${card.from} W.`,
        ],
      }
  }
}
