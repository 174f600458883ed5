import type { GlobalConstant } from '../src/app/services/global-constant';
import type { Edition } from './demo-accounts.ts';
import { hazardBoardQuestionId, systemForms } from './demo-organisation.ts';
import type { Region } from './organisation-sketches.ts';

export const globalConstants = (edition: Edition, region: Region, origin: string): GlobalConstant => ({
  product: edition === 'kelvo' ? 'KELVO_PRO' : 'OSTREL_PRO',
  country: region === 'home' ? 'NZ' : 'AU',
  dailyPrestartInitialFormId: edition === 'kelvo' ? systemForms.dailyPrestart : undefined,
  checkInCheckOutInitialFormId: systemForms.checkInCheckOut,
  siteInductionInitialFormId: systemForms.siteInduction,
  incidentInitialFormId: systemForms.incident,
  reportIncidentInitialFormId: systemForms.reportIncident,
  hazardBoardInitialFormId: systemForms.hazardBoard,
  hazardBoardQuestionId,
  dateTypeOptions: 'Use by|UB,Best before|BB,Made on|MO',
  monthlyFormDueTime: '5:00 PM',
  helpRootUrl: `https://help.${edition}.example`,
  privacy: `https://www.${edition}.example/privacy`,
  legal: `https://www.${edition}.example/termsandconditions`,
  cancellationUrl: `https://www.${edition}.example/cancel`,
  publicRegisterUrl: `https://register.${edition}.example`,
  appStoreURL: `https://apps.${edition}.example/ios`,
  googlePlayURL: `https://apps.${edition}.example/android`,
  certificateResourceType: 5,
  faultReasonResourceType: 6,
  drovanProductUrl: edition === 'ostrel' ? `${origin}/catalogue/articles` : undefined,
});
