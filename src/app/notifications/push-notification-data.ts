/** What the server sends with a message; ids may arrive as texts, and any field may be missing. */
export interface PushNotificationData {
  /** JSON text of a `Bulletin`. */
  bulletin?: string;
  /** Set for a corrective action. */
  isAction?: string | boolean;
  siteId?: string | number;
  /** A `BulletinType`: of an overdue form, or of a user who is still checked in. */
  type?: string;
  formId?: string | number;
  formInstanceId?: string | number;
  formName?: string;
  name?: string;
  timesOfDay?: string;
  body?: string;
  /** Title and text as iOS delivers them. */
  aps?: { alert?: { title?: string; body?: string } };
}
