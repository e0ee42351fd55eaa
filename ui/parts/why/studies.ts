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
  sessionRpe: studyByTitle(
    'Foster et al., 2001',
    'A new approach to monitoring exercise training',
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
  ambientTemperature: studyByTitle(
    'Galloway & Maughan, 1997',
    'Effects of ambient temperature on the capacity to perform prolonged cycle exercise in man',
    'Medicine & Science in Sports & Exercise',
  ),
  bodyCooling: studyByTitle(
    'Wingo & Cureton, 2006',
    'Body cooling attenuates the decrease in maximal oxygen uptake associated with cardiovascular drift during heat stress',
    'European Journal of Applied Physiology',
  ),
  sensorDataFitness: studyByTitle(
    'de Leeuw et al., 2023',
    'Exploiting sensor data in professional road cycling: personalized data-driven approach for frequent fitness monitoring',
    'Data Mining and Knowledge Discovery',
  ),
  heartRateResponseModel: studyByTitle(
    'Nazaret et al., 2023',
    'Modeling personalized heart rate response to exercise and environmental factors with wearables data',
    'npj Digital Medicine',
  ),
  cardiovascularDrift: studyByTitle(
    'Coyle & González-Alonso, 2001',
    'Cardiovascular drift during prolonged exercise: new perspectives',
    'Exercise and Sport Sciences Reviews',
  ),
  durabilityDecoupling: studyByTitle(
    'Smyth et al., 2022',
    'Decoupling of internal and external workload during a marathon: an analysis of durability in 82,303 recreational runners',
    'Sports Medicine',
  ),
  detrainingReview: studyByTitle(
    'Mujika & Padilla, 2000',
    'Detraining: loss of training-induced physiological and performance adaptations. Part I: short term insufficient training stimulus',
    'Sports Medicine',
  ),
  algorithmAversion: studyByTitle(
    'Dietvorst et al., 2018',
    'Overcoming Algorithm Aversion: People Will Use Imperfect Algorithms If They Can (Even Slightly) Modify Them',
    'Management Science',
  ),
  roadCyclingPower: studyByTitle(
    'Martin et al., 1998',
    'Validation of a mathematical model for road cycling power',
    'Journal of Applied Biomechanics',
  ),
  humanPerformanceModel: studyByTitle(
    'Morton et al., 1990',
    'Modeling human performance in running',
    'Journal of Applied Physiology',
  ),
} as const
