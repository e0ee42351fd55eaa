import { useState } from 'react'
import { ButtonChoice } from '../../kit/form/ButtonChoice.tsx'
import { DigitsField } from '../../kit/form/DigitsField.tsx'
import { RadioChoice } from '../../kit/form/RadioChoice.tsx'
import { Select } from '../../kit/form/Select.tsx'
import { SwitchRow } from '../../kit/form/SwitchRow.tsx'
import { TextArea } from '../../kit/form/TextArea.tsx'
import { TextField } from '../../kit/form/TextField.tsx'
import styles from './Gallery.module.css'
import { Section } from './Section.tsx'

export function Fields() {
  const [text, setText] = useState('Hill repeats')
  const [password, setPassword] = useState('correct horse')
  const [search, setSearch] = useState('3 × 12')
  const [note, setNote] = useState('Legs felt heavy.')
  const [unit, setUnit] = useState('kg')
  return (
    <Section title="Fields">
      <div className={styles.grid}>
        <TextField label="Name" value={text} onChange={setText} hint="At most 35 characters." />
        <TextField label="Email" type="email" value="" onChange={() => {}} placeholder="you@example.com" />
        <TextField label="Password" type="password" value={password} onChange={setPassword} />
        <TextField label="Search" type="search" value={search} onChange={setSearch} />
        <TextField
          label="Code"
          value="1234"
          onChange={() => {}}
          invalid
          hint="Enter the 8-digit code from the email."
        />
        <TextField label="Disabled" value="rider@example.com" onChange={() => {}} disabled />
        <TextArea label="Note" aside="Optional" rows={4} value={note} onChange={setNote} />
        <Select
          label="Weight unit"
          value={unit}
          onChange={setUnit}
          options={[
            { value: 'kg', label: 'Kilograms' },
            { value: 'lb', label: 'Pounds' },
          ]}
        />
        <Select
          label="Disabled"
          value="a"
          disabled
          onChange={() => {}}
          options={[{ value: 'a', label: 'Any length' }]}
        />
        <DigitsField label="FTP" unit="W" value={250} onChange={() => {}} />
      </div>
    </Section>
  )
}

const efforts = [
  { value: 'easy', label: 'Easy', hint: 'you could talk' },
  { value: 'hard', label: 'Hard', hint: 'a few words' },
  { value: 'out', label: 'All out', hint: 'nothing left' },
]
const withoutHint = ({ value, label }: { readonly value: string; readonly label: string }) => ({
  value,
  label,
})

export function Choices() {
  const [zoom, setZoom] = useState('week')
  const [pill, setPill] = useState('45')
  const [answer, setAnswer] = useState<string>()
  const [on, setOn] = useState(true)
  return (
    <Section title="Choices">
      <ButtonChoice
        aria-label="Zoom"
        value={zoom}
        onChange={setZoom}
        options={[
          { value: 'week', label: 'Week' },
          { value: 'month', label: 'Month' },
          { value: 'plan', label: 'Plan' },
        ]}
      />
      <ButtonChoice
        look="pills"
        label="How long can you ride?"
        hint="On a usual Tuesday."
        value={pill}
        onChange={setPill}
        options={['30', '45', '60', '90'].map((value) => ({ value, label: `${value} min` }))}
      />
      {(['answers', 'chips', 'list', 'scale'] as const).map((look) => (
        <RadioChoice
          key={look}
          look={look}
          label={`How hard was that? (${look})`}
          value={answer}
          onChange={setAnswer}
          options={look === 'answers' || look === 'chips' ? efforts.map(withoutHint) : efforts}
        />
      ))}
      <SwitchRow
        label="Upload rides automatically"
        description="Each ride goes up as soon as you save it."
        checked={on}
        onChange={setOn}
      />
      <SwitchRow label="Watch the folder" checked={false} onChange={() => {}} />
      <SwitchRow label="Waiting for an answer" checked pending onChange={() => {}} />
    </Section>
  )
}
