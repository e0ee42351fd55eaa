import { studyByTitle } from './study-by-title.ts'

/** The research that several explanations rest on. */
export const studies = {
  detrainingTimeCourse: studyByTitle(
    'Coyle et al., 1984',
    'Time course of loss of adaptations after stopping prolonged intense endurance training',
    'Journal of Applied Physiology',
  ),
  ftpVersusLactate: studyByTitle(
    'Lillo-Beviá et al., 2022',
    'Is the Functional Threshold Power a Valid Metric to Estimate the Maximal Lactate Steady State in Cyclists?',
    'Journal of Strength and Conditioning Research',
  ),
  sessionRpeReview: studyByTitle(
    'Haddad et al., 2017',
    'Session-RPE Method for Training Load Monitoring: Validity, Ecological Usefulness, and Influencing Factors',
    'Frontiers in Neuroscience',
  ),
  selfReportedMeasures: studyByTitle(
    'Saw et al., 2016',
    'Monitoring the athlete training response: subjective self-reported measures trump commonly used objective measures: a systematic review',
    'British Journal of Sports Medicine',
  ),
} as const
