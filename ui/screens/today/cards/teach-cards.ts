import type { WorkoutStep } from '#core/contract/records/workout-records.ts'
import { studies } from '../../../parts/why/studies.ts'
import { studyByTitle } from '../../../parts/why/study-by-title.ts'
import type { TodayCardItem } from './today-card.ts'

const steady = (minutes: number, pct: number): WorkoutStep => ({ kind: 'steady', seconds: minutes * 60, pct })
const ramp = (minutes: number, fromPct: number, toPct: number): WorkoutStep => ({
  kind: 'ramp',
  seconds: minutes * 60,
  fromPct,
  toPct,
})
const repeat = (times: number, ...steps: readonly WorkoutStep[]) =>
  Array.from({ length: times }, () => steps).flat()
/** A workout around its hard part. */
const ride = (...steps: readonly WorkoutStep[]) =>
  ({ kind: 'profile', steps: [ramp(8, 45, 65), ...steps, ramp(6, 60, 45)] }) as const

/** Questions about training, answered in a line and then at length. */
export const teachCards: readonly TodayCardItem[] = [
  {
    id: 'teach-endurance',
    kind: 'teach',
    title: 'Why is so much of a plan easy?',
    line: 'Easy riding builds the endurance that everything else stands on, and you can do a lot of it without wearing yourself out.',
    picture: ride(steady(50, 66)),
    paragraphs: [
      {
        text: 'Endurance athletes who train a lot spend most of it at an effort at which they could still talk. Only a small part is really hard.',
        study: studyByTitle(
          'Seiler, 2010',
          'What is best practice for training intensity and duration distribution in endurance athletes?',
          'International Journal of Sports Physiology and Performance',
        ),
      },
      {
        text: 'In a nine-week comparison, trained athletes improved most with much easy riding and some very hard work, more than with threshold work or with volume alone.',
        study: studyByTitle(
          'Stöggl & Sperlich, 2014',
          'Polarized training has greater impact on key endurance variables than threshold, high intensity, or high volume training',
          'Frontiers in Physiology',
        ),
      },
      {
        text: 'On an easy ride, the target is a ceiling as much as a goal. If it feels too easy, it is right.',
      },
    ],
  },
  {
    id: 'teach-tempo',
    kind: 'teach',
    title: 'What is tempo good for?',
    line: 'Tempo is brisk riding that you can hold for a long time. It suits weeks with little time, and long climbs.',
    picture: ride(steady(18, 83), steady(5, 55), steady(18, 83)),
    paragraphs: [
      {
        text: 'It asks more of your muscles than endurance riding and still leaves you able to ride the next day.',
      },
      {
        text: 'It is not a replacement for both ends. Trained cyclists who kept most rides easy and a few hard gained more in six weeks than with much riding in the middle.',
        study: studyByTitle(
          'Neal et al., 2013',
          'Six weeks of a polarized training-intensity distribution leads to greater physiological and performance adaptations than a threshold model in trained cyclists',
          'Journal of Applied Physiology',
        ),
      },
    ],
  },
  {
    id: 'teach-threshold',
    kind: 'teach',
    title: 'What does threshold work change?',
    line: 'It raises the power that you can hold for a long time before your legs give in.',
    picture: ride(steady(12, 98), steady(5, 50), steady(12, 98)),
    paragraphs: [
      {
        text: 'Among trained cyclists with a similar maximal oxygen uptake, those with a higher lactate threshold lasted far longer at the same hard effort.',
        study: studyByTitle(
          'Coyle et al., 1988',
          'Determinants of endurance in well-trained cyclists',
          'Journal of Applied Physiology',
        ),
      },
      {
        text: 'Your FTP stands for that power. It comes close to what a laboratory would measure, though for one rider it can be some watts off.',
        study: studies.ftpVersusLactate,
      },
    ],
  },
  {
    id: 'teach-vo2',
    kind: 'teach',
    title: 'Why do VO2 max intervals hurt so much?',
    line: 'They ask your heart and lungs for nearly all they have, for minutes at a time. That is what makes them work.',
    picture: ride(...repeat(5, steady(3, 115), steady(3, 50))),
    paragraphs: [
      {
        text: 'Over eight weeks, people who ran hard intervals raised their maximal oxygen uptake. Others who did the same total work at an easier pace did not.',
        study: studyByTitle(
          'Helgerud et al., 2007',
          'Aerobic high-intensity intervals improve VO2max more than moderate training',
          'Medicine & Science in Sports & Exercise',
        ),
      },
      {
        text: 'They can be short. In trained cyclists, series of 30-second efforts with brief rests did more than 5-minute efforts that felt as hard.',
        study: studyByTitle(
          'Rønnestad et al., 2015',
          'Short intervals induce superior training adaptations compared with long intervals in cyclists - an effort-matched approach',
          'Scandinavian Journal of Medicine & Science in Sports',
        ),
      },
    ],
  },
  {
    id: 'teach-sprints',
    kind: 'teach',
    title: 'Do sprints help if you never race?',
    line: 'Yes. A few seconds all out wake up muscle that steady riding leaves alone, and your endurance gains from it.',
    picture: ride(...repeat(5, steady(0.5, 170), steady(4.5, 50))),
    paragraphs: [
      {
        text: 'Six sessions of all-out sprints within two weeks were enough for active people to last about twice as long at a fixed hard effort.',
        study: studyByTitle(
          'Burgomaster et al., 2005',
          'Six sessions of sprint interval training increases muscle oxidative potential and cycle endurance capacity in humans',
          'Journal of Applied Physiology',
        ),
      },
      { text: 'The rests are long on purpose. A sprint that starts tired is no sprint.' },
    ],
  },
  {
    id: 'teach-easy-days',
    kind: 'teach',
    title: 'How easy is an easy day?',
    line: 'Easier than most riders think. An easy day is there so that the next hard one can be hard.',
    picture: ride(steady(35, 55)),
    paragraphs: [
      {
        text: 'Runners who kept more of their training easy improved more over five months than others who did more of it at a moderate effort.',
        study: studyByTitle(
          'Esteve-Lanao et al., 2007',
          'Impact of training intensity distribution on performance in endurance athletes',
          'Journal of Strength and Conditioning Research',
        ),
      },
      { text: 'Hold back on the climbs, let the others go, and stop while you would like to go on.' },
    ],
  },
  {
    id: 'teach-rest-day',
    kind: 'teach',
    title: 'What happens on a rest day?',
    line: 'You get fitter. Riding asks for a change, and your body makes it while you rest.',
    picture: { kind: 'profile', steps: [steady(20, 55), steady(20, 8), steady(20, 62)] },
    paragraphs: [
      {
        text: 'Hard training without enough recovery can end in weeks or months of worse performance, and it is hard to tell early from ordinary tiredness.',
        study: studyByTitle(
          'Meeusen et al., 2013',
          'Prevention, diagnosis, and treatment of the overtraining syndrome: joint consensus statement of the European College of Sport Science and the American College of Sports Medicine',
          'Medicine & Science in Sports & Exercise',
        ),
      },
      {
        text: 'Less can be more before a big day too: athletes do best when they cut their volume roughly in half for two weeks and keep the hard parts hard.',
        study: studyByTitle(
          'Bosquet et al., 2007',
          'Effects of tapering on performance: a meta-analysis',
          'Medicine & Science in Sports & Exercise',
        ),
      },
    ],
  },
  {
    id: 'teach-warm-up',
    kind: 'teach',
    title: 'Is the warm-up worth the time?',
    line: 'Ten easy minutes make the first hard effort feel like the second.',
    picture: { kind: 'profile', steps: [ramp(10, 40, 75), steady(1, 100), steady(2, 50), steady(12, 95)] },
    paragraphs: [
      {
        text: 'Across 32 studies, a warm-up improved performance in about four of five comparisons.',
        study: studyByTitle(
          'Fradkin et al., 2010',
          'Effects of warming-up on physical performance: a systematic review with meta-analysis',
          'Journal of Strength and Conditioning Research',
        ),
      },
      {
        text: 'Warmer muscles are part of it. The other part is that your breathing and your heart are already up to speed when the work begins.',
        study: studyByTitle(
          'Bishop, 2003',
          'Warm up I: potential mechanisms and the effects of passive warm up on exercise performance',
          'Sports Medicine',
        ),
      },
    ],
  },
  {
    id: 'teach-heart-rate',
    kind: 'teach',
    title: 'Why does your heart rate climb at the same power?',
    line: 'On a long ride it drifts up although the watts stay. Heat and lost fluid do most of that.',
    picture: ride(steady(45, 72)),
    paragraphs: [
      {
        text: 'As you get hotter, your heart moves less blood with each beat, so it beats more often. A fan and a bottle keep the drift small.',
        study: studies.cardiovascularDrift,
      },
      {
        text: 'From one day to the next your heart rate differs by a few beats at the same effort, whatever your fitness. Look at weeks, not at days.',
        study: studyByTitle(
          'Achten & Jeukendrup, 2003',
          'Heart rate monitoring: applications and limitations',
          'Sports Medicine',
        ),
      },
    ],
  },
  {
    id: 'teach-cadence',
    kind: 'teach',
    title: 'Is there a right cadence?',
    line: 'The one you choose without thinking is rarely far off. Most riders end up between 80 and 100.',
    picture: ride(...repeat(4, steady(6, 78), steady(3, 60))),
    paragraphs: [
      {
        text: 'Cyclists and fit runners alike chose about 90 turns a minute, faster than the cadence at which they would have used the least energy.',
        study: studyByTitle(
          'Marsh & Martin, 1997',
          'Effect of cycling experience, aerobic power, and power output on preferred and most economical cycling cadences',
          'Medicine & Science in Sports & Exercise',
        ),
      },
      {
        text: 'At very high power it pays to spin: professional riders were less efficient at 60 turns a minute than at 100.',
        study: studyByTitle(
          'Lucia et al., 2004',
          'In professional road cyclists, low pedaling cadences are less efficient',
          'Medicine & Science in Sports & Exercise',
        ),
      },
    ],
  },
]
