/** What the server tells every organisation alike. A system form without an id is a feature switched off. */
export interface GlobalConstant {
  /** The server's word for its edition: `KVO_PRODUCT_CODE` or `OZT_PRODUCT_CODE`. The app itself asks `editionOf`. */
  product: string;
  /** Two letters. */
  country: string;
  dailyPrestartInitialFormId?: number;
  checkInCheckOutInitialFormId?: number;
  siteInductionInitialFormId?: number;
  incidentInitialFormId?: number;
  reportIncidentInitialFormId?: number;
  hazardBoardInitialFormId?: number;
  /** The question that every hazard answers. */
  hazardBoardQuestionId: number;
  /** Date types of a date question: "Name|Symbol", joined by commas. */
  dateTypeOptions?: string;
  /** "h:mm A" */
  monthlyFormDueTime: string;
  helpRootUrl: string;
  privacy: string;
  legal: string;
  cancellationUrl: string;
  /** The page where a site's visitors sign in and out. */
  publicRegisterUrl?: string;
  appStoreURL: string;
  googlePlayURL: string;
  certificateResourceType: number;
  faultReasonResourceType?: number;
  /** Where the customer catalogue is searched. */
  drovanProductUrl?: string;
}
