/*
 * Builds one fixed table of citations as the module loads, so that explanations can refer to a
 * study by its key and share the same record. Each entry becomes a Study with a citation, title,
 * journal and link. All but sensorDataFitness pass a DOI to studyByDoi, which makes the link from
 * it; sensorDataFitness goes through studyAtPublisher, which makes a search from the title
 * instead. The keys are what other modules hold on to, as why-notes.ts does with ftpVersusLactate,
 * so renaming one breaks its users at compile time, while moving an entry changes the order of the
 * list.
 */
import { studyByDoi } from './study-by-doi.ts'
import type { Study } from './why-model.ts'

/** The research that Ormelo rests on, in the order in which it is listed. */
export const studies = {
  powerDurationModel: studyByDoi(
    'Puchowicz et al., 2020',
    'Development and field validation of an omni-domain power-duration model',
    'Journal of Sports Sciences',
    '10.1080/02640414.2020.1735609',
  ),
  recordPowerProfile: studyByDoi(
    'Mateo-March et al., 2022',
    'The Record Power Profile of Male Professional Cyclists: Fatigue Matters',
    'International Journal of Sports Physiology and Performance',
    '10.1123/ijspp.2021-0403',
  ),
  detrainingTimeCourse: studyByDoi(
    'Coyle et al., 1984',
    'Time course of loss of adaptations after stopping prolonged intense endurance training',
    'Journal of Applied Physiology',
    '10.1152/jappl.1984.57.6.1857',
  ),
  ftpVersusLactate: studyByDoi(
    'Lillo-Beviá et al., 2022',
    'Is the Functional Threshold Power a Valid Metric to Estimate the Maximal Lactate Steady State in Cyclists?',
    'Journal of Strength and Conditioning Research',
    '10.1519/JSC.0000000000003403',
  ),
  sessionRpe: studyByDoi(
    'Foster et al., 2001',
    'A new approach to monitoring exercise training',
    'Journal of Strength and Conditioning Research',
    '10.1519/00124278-200102000-00019',
  ),
  sessionRpeReview: studyByDoi(
    'Haddad et al., 2017',
    'Session-RPE Method for Training Load Monitoring: Validity, Ecological Usefulness, and Influencing Factors',
    'Frontiers in Neuroscience',
    '10.3389/fnins.2017.00612',
  ),
  selfReportedMeasures: studyByDoi(
    'Saw et al., 2016',
    'Monitoring the athlete training response: subjective self-reported measures trump commonly used objective measures: a systematic review',
    'British Journal of Sports Medicine',
    '10.1136/bjsports-2015-094758',
  ),
  ambientTemperature: studyByDoi(
    'Galloway & Maughan, 1997',
    'Effects of ambient temperature on the capacity to perform prolonged cycle exercise in man',
    'Medicine & Science in Sports & Exercise',
    '10.1097/00005768-199709000-00018',
  ),
  bodyCooling: studyByDoi(
    'Wingo & Cureton, 2006',
    'Body cooling attenuates the decrease in maximal oxygen uptake associated with cardiovascular drift during heat stress',
    'European Journal of Applied Physiology',
    '10.1007/s00421-006-0249-y',
  ),
  algorithmAversion: studyByDoi(
    'Dietvorst et al., 2018',
    'Overcoming Algorithm Aversion: People Will Use Imperfect Algorithms If They Can (Even Slightly) Modify Them',
    'Management Science',
    '10.1287/mnsc.2016.2643',
  ),
  detrainingReview: studyByDoi(
    'Mujika & Padilla, 2000',
    'Detraining: loss of training-induced physiological and performance adaptations. Part I: short term insufficient training stimulus',
    'Sports Medicine',
    '10.2165/00007256-200030020-00002',
  ),
  sensorDataFitness: studyAtPublisher(
    'de Leeuw et al., 2023',
    'Exploiting sensor data in professional road cycling: personalized data-driven approach for frequent fitness monitoring',
    'Data Mining and Knowledge Discovery',
  ),
  heartRatePowerCoupling: studyByDoi(
    'de Leeuw et al., 2025',
    'Coupling heart rate and power data in professional road cycling: Shorter heart rate response indicate better 10-min time trial power output',
    'Journal of Sports Sciences',
    '10.1080/02640414.2025.2481533',
  ),
  heartRateResponseModel: studyByDoi(
    'Nazaret et al., 2023',
    'Modeling personalized heart rate response to exercise and environmental factors with wearables data',
    'npj Digital Medicine',
    '10.1038/s41746-023-00926-4',
  ),
  cardiovascularDrift: studyByDoi(
    'Coyle & González-Alonso, 2001',
    'Cardiovascular drift during prolonged exercise: new perspectives',
    'Exercise and Sport Sciences Reviews',
    '10.1097/00003677-200104000-00009',
  ),
  durabilityDecoupling: studyByDoi(
    'Rothschild et al., 2025',
    'Durability of the moderate-to-heavy intensity transition can be predicted using readily available markers of physiological decoupling',
    'European Journal of Applied Physiology',
    '10.1007/s00421-025-05815-0',
  ),
  heartRateRecoveryReview: studyByDoi(
    'Daanen et al., 2012',
    'A Systematic Review on Heart-Rate Recovery to Monitor Changes in Training Status in Athletes',
    'International Journal of Sports Physiology and Performance',
    '10.1123/ijspp.7.3.251',
  ),
  autonomicMonitoring: studyByDoi(
    'Bellenger et al., 2016',
    'Monitoring Athletic Training Status Through Autonomic Heart Rate Regulation: A Systematic Review and Meta-Analysis',
    'Sports Medicine',
    '10.1007/s40279-016-0484-2',
  ),
  heartRateMonitoring: studyByDoi(
    'Buchheit, 2014',
    'Monitoring training status with HR measures: do all roads lead to Rome?',
    'Frontiers in Physiology',
    '10.3389/fphys.2014.00073',
  ),
  eveningExercise: studyByDoi(
    'Leota et al., 2025',
    'Dose-response relationship between evening exercise and sleep',
    'Nature Communications',
    '10.1038/s41467-025-58271-x',
  ),
} as const

/** Its DOI isn't known for certain, and a wrong one would open another study. */
function studyAtPublisher(cite: string, title: string, journal: string): Study {
  // The link leads to search results rather than to the study itself, and the title is the whole
  // search, so rewording it also changes what is found. URLSearchParams encodes it: spaces become
  // plus signs and a colon becomes %3A, so the one title used here begins as
  // query=Exploiting+sensor+data. Put in raw, an ampersand or a hash in a title would cut the
  // search short. This has to stay a function declaration: the table above calls it while the
  // module loads, which works because declarations are hoisted, whereas an arrow function in a
  // const down here would throw at that moment.
  return {
    cite,
    title,
    journal,
    url: `https://link.springer.com/search?${new URLSearchParams({ query: title })}`,
  }
}
