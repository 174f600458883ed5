/** One reminder, as it is scheduled on the device and as the device lists it back. */
export interface LocalNotification {
  id: number;
  title: string;
  body: string;
  schedule: { at: Date };
  extra: {
    formId: number;
    /** The due time as shown, such as "9:05 AM". */
    timesOfDay: string;
    formInstanceId: number | null;
    /** Of the instance. */
    siteId?: number | null;
    /** Whom it reminds: people have one user id for each organisation. */
    userId?: number;
    questionId: number | null;
    repeatId: number;
    dueTimeInEpoch: number;
    isRelativeToAnswerTime: boolean;
  };
}
