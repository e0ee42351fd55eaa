import type { FeltKind } from '#core/schedule/felt/felt-card.ts'

interface RuleText {
  readonly says: string
  readonly more: string
}

const testPlace =
  'The test goes in about a week ahead, after a rest day or an easy ride. It takes the place of another planned ride, and the longest ride of your week stays.'

/** The rules that follow how rides felt, as their explanations tell them. */
export const feltRuleTexts: Readonly<Record<FeltKind, RuleText>> = {
  easier: {
    says: 'When your rides feel harder than expected and other signs say you’re tired, your next hard ride gets an easier version: one zone lower, the same length.',
    more: 'Ormelo only asks about rides in the next two days. Further ahead, your legs may have come back by themselves.',
  },
  ease_off: {
    says: 'When your rides still feel harder than expected a week after you eased back, more rest is the next step.',
    more: 'If you say yes, your rides of the next seven days become endurance rides of an hour at most. Your plan carries on after them.',
  },
  reason: {
    says: 'Tired legs and targets that are too high feel the same, but call for different changes. “Tired” gives you an easier next hard ride. “Targets too high” leads to a lower FTP. “Not sure” puts your hard rides at 95% of their targets for two weeks.',
    more: 'Ormelo asks when three of your last four rated rides felt harder than expected and none felt easier.',
  },
  ftp: {
    says: 'When the targets feel too high, Ormelo suggests an FTP at the low end of your estimated range, at most 5% below the one you have. It holds until your next test.',
    more: 'A test can land a few percent higher or lower from one day to the next, so the low end of the range is as true as its middle.',
  },
  test: {
    says: 'When your rides keep feeling different from what’s expected, a ramp test shows whether your FTP has moved. Rides that feel easier may mean that it went up.',
    more: testPlace,
  },
  missed_test: {
    says: 'Your target power comes from your FTP. A ramp test that was planned and not ridden is offered again.',
    more: testPlace,
  },
  scale: {
    says: 'When you stop or turn down two hard rides within two weeks because they were too much, your next ride of that kind is offered at 97% of its target power.',
    more: 'Coaches often take 2 to 3% off after intervals that couldn’t be finished. The reason you gave decides whether that applies: running out of time doesn’t count.',
  },
  test_planned: {
    says: 'Three of your last four rated rides felt at least one step easier than expected, and none felt harder. That can mean a higher FTP.',
    more: 'A test is already planned, so it checks your FTP before any target changes.',
  },
}
