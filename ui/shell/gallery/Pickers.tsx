import { useState } from 'react'
import { addDays, todayLocalDate } from '#core/base/days.ts'
import { Disclosure } from '../../kit/Disclosure.tsx'
import { CardChoice } from '../../kit/form/CardChoice.tsx'
import { DateField } from '../../kit/form/DateField.tsx'
import { MonthDayPicker } from '../../kit/form/MonthDayPicker.tsx'
import { OptionCard } from '../../kit/form/OptionCard.tsx'
import { RenameForm } from '../../kit/form/RenameForm.tsx'
import { Slider } from '../../kit/form/Slider.tsx'
import { KeyCap } from '../../kit/KeyCap.tsx'
import { Row } from '../../kit/Layout.tsx'
import { MenuButton } from '../../kit/menu/MenuButton.tsx'
import { PlannedInstead } from '../../parts/today/PlannedInstead.tsx'
import { WhyButton } from '../../parts/why/WhyButton.tsx'
import { WhySheet } from '../../parts/why/WhySheet.tsx'
import styles from './Gallery.module.css'
import { Section } from './Section.tsx'

const today = todayLocalDate()
const doors = [
  { value: 'number', title: 'I know my FTP', leading: <KeyCap>A</KeyCap> },
  { value: 'rides', title: 'Bring my rides', leading: <KeyCap>B</KeyCap> },
].map((door) => ({ ...door, description: 'Ormelo starts from it at once.' }))

export function Pickers() {
  const [minutes, setMinutes] = useState(60)
  const [day, setDay] = useState(addDays(today, 2))
  const [why, setWhy] = useState(false)
  const [door, setDoor] = useState<string>()
  return (
    <Section title="Pickers and menus">
      <div className={styles.grid}>
        <Slider
          label="Length"
          min={20}
          max={120}
          step={5}
          value={minutes}
          format={(value) => `${value} min`}
          onCommit={setMinutes}
        />
        <Slider label="Volume" min={0} max={100} step={1} value={40} disabled onCommit={() => {}} />
        <DateField label="Event date" value={day} onChange={setDay} />
        <DateField label="First day" value="" onChange={() => {}} error="Pick a day." />
        <MonthDayPicker
          label="Put it on"
          today={today}
          current={addDays(today, 1)}
          value={day}
          initialMonth={today}
          isSelectable={(candidate) => candidate >= today}
          onChange={setDay}
          hint="Your other rides stay where they are."
        />
        <div className={styles.stack}>
          <CardChoice
            aria-label="How Ormelo gets to know you"
            stacked
            value={door}
            onChange={setDoor}
            options={doors}
          />
          <OptionCard kind="action" size="compact" title="I have never ridden by power" />
        </div>
      </div>
      <Row wrap gap={3}>
        <MenuButton
          label="Plan"
          ariaLabel="Plan options"
          items={[
            {
              key: 'shift',
              name: 'Shift plan…',
              line: 'Move your next ride and all after it',
              onSelect: () => {},
            },
            { key: 'days', name: 'Change riding days…', onSelect: () => {} },
            { key: 'off', name: 'Add days off…', disabled: true, onSelect: () => {} },
            { key: 'stop', name: 'Stop plan…', dividerBefore: true, onSelect: () => {} },
          ]}
        />
        <WhyButton onClick={() => setWhy(true)} />
        <WhyButton withWord onClick={() => setWhy(true)} />
      </Row>
      <PlannedInstead
        tone="card"
        planned={{ zone: 5, name: 'Short Fuse', minutes: 60 }}
        instead={{ zone: 2, name: 'Even Keel', minutes: 45 }}
        note="The hard ride moves to Thursday."
      />
      <RenameForm initial="Hill repeats" onSave={async () => {}} onCancel={() => {}} />
      <Disclosure summary="More about this number" meta="two studies">
        It is an estimate of what you can hold for an hour.
      </Disclosure>
      {why && (
        <WhySheet
          onClose={() => setWhy(false)}
          why={{
            title: 'An easier Tuesday',
            about: 'a suggestion, Tuesday',
            saw: {
              head: ['When', 'What Ormelo saw'],
              rows: [
                ['Mon 5 Jan', 'Resting heart rate 6 bpm over your usual'],
                ['Sun 4 Jan', 'A hard ride that felt all out'],
              ],
              working: 'Two signs in three days ease the next hard ride.',
            },
            rule: {
              says: 'After two signs of tiredness, the next hard ride is made easier.',
              studies: [
                {
                  cite: 'Example 2020',
                  title: 'Training by readiness',
                  journal: 'Journal of Rest',
                  url: '#',
                },
              ],
            },
            suggests: 'Ride 45 easy minutes in place of the intervals.',
            learns: 'With a no, Ormelo waits for a third sign next time.',
            tryIt: {
              about: 'your nights',
              scenarios: [
                { if: 'One more good night', then: 'The hard ride would stay.' },
                { if: 'No strap last night', then: 'Only the ride would count.' },
              ],
            },
          }}
        />
      )}
    </Section>
  )
}
