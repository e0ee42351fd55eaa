import { heartTestStages } from '#core/training/fitness-tests/test-layouts.ts'
import { studyByDoi } from '../../../parts/why/study-by-doi.ts'
import type { WhyModel } from '../../../parts/why/why-model.ts'

const studies = [
  studyByDoi(
    'Lamberts et al., 2011',
    'A novel submaximal cycle test to monitor fatigue and predict cycling performance',
    'British Journal of Sports Medicine',
    '10.1136/bjsm.2009.061325',
  ),
  studyByDoi(
    'Lamberts et al., 2010',
    'Measuring submaximal performance parameters to monitor fatigue and predict cycling performance: a case study of a world-class cyclo-cross cyclist',
    'European Journal of Applied Physiology',
    '10.1007/s00421-009-1291-3',
  ),
]

/** What the heart rate test measures and what its watts mean. */
export function heartTestExplainer(maxHeartRateBpm?: number): WhyModel {
  const stages = heartTestStages.map(({ pct, seconds }, index) => {
    const bpm = maxHeartRateBpm ? `, ${Math.round((pct * maxHeartRateBpm) / 100)} bpm` : ''
    return [String(index + 1), `${pct}% of your max${bpm}`, `${seconds / 60} min`]
  })
  return {
    title: 'What the heart rate test measures',
    about: 'a test',
    number: true,
    saw: {
      label: 'What you ride',
      head: ['Stage', 'Holds', 'For'],
      rows: [...stages, ['Then', 'Easy pedalling, your heart rate falling', '1 min']],
      workingLead: 'How it works.',
      working:
        'Ormelo adjusts the power to hold your heart rate at each stage’s target. It measures your power over the final minute of each stage, once your heart rate has settled, and in the easy minute how far your heart rate drops.',
    },
    rule: {
      says: 'A fitter heart gives more power at the same heart rate. Repeat the test under the same conditions, and the watts of each stage track your aerobic fitness without an all-out effort.',
      more: [
        'More watts that feel the same: you are fitter. More watts that feel harder, and a heart rate that drops faster after stage 3: you are tired. Fewer watts that feel harder: take an easy day or two.',
        'Results vary by a few watts from day to day, so Ormelo reports changes from your third test on.',
      ],
      studies,
    },
    suggests:
      'Every ride compares your heart rate with the one expected at that power. This test gives a clearer picture, because its conditions stay the same.',
  }
}
