/** The server that the network service chose; links to uploaded files are built on it. */
let currentServerUrl: string | undefined;

/** Values that the whole app shares. */
export class Configuration {
  static readonly BUILD_VERSION_FOR_WEB = '4.4.0';
  /** A text, since the date pickers take one. */
  static readonly DATE_PICKER_MAX_YEAR = '2050';
  static readonly READ_ONLY_DATE_WITHOUT_WEEKDAY_FORMAT = 'D MMM YYYY';
  /** The same display in a template's date pipe. */
  static readonly READ_ONLY_DATE_WITHOUT_WEEKDAY_PATTERN = 'dd MMM yyyy';

  static readonly MINUTES_PER_HOUR = 60;
  static readonly TASK_DEFAULT_DUE_TIME_MINUTES = 1439;
  static readonly TASK_DEFAULT_DUE_DATE_DAYS_FROM_NOW = 7;
  static readonly TASK_AUTO_REFRESH_COOLDOWN = 300_000;
  static readonly PULL_DOWN_REFRESHER_DELAY_MSECS = 500;
  static readonly SENSOR_DATA_RELOAD_MSECS = 120_000;

  // roles
  static readonly ADMIN_ROLE_ID = 2;
  static readonly TABLET_ROLE_ID = 3;
  static readonly MANAGER_ROLE_ID = 4;
  static readonly CONTRACTOR_ROLE_ID = 6;
  static readonly VERIFIER_ROLE_ID = 7;
  static readonly EXTERNAL_VERIFIER_ROLE_ID = 10;
  static readonly TABLET_MANAGER_ROLE_ID = 12;
  static readonly SUPPLIER_ROLE_ID = 13;

  // kinds of resource
  static readonly DOCUMENT_RESOURCE_RESOURCE_TYPE_ID = 1;
  static readonly OZT_FOOD_ITEMS_RESOURCE_TYPE_ID = 2;
  static readonly HAZARD_RESOURCE_TYPE_ID = 3;
  static readonly ACTION_CONTROL_RESOURCE_TYPE_ID = 4;
  static readonly CERTIFICATE_AND_PERMIT_RESOURCE_TYPE_ID = 5;
  /** The server's constants may name another. */
  static CORRECTIVE_ACTIONS_RESOURCE_TYPE_ID = 6;
  static readonly FOLDER_RESOURCE_TYPE_ID = 7;
  static readonly PLAYLIST_ALBUM_RESOURCE_TYPE_ID = 8;
  static readonly PLAYLIST_ITEM_RESOURCE_TYPE_ID = 9;

  // kinds of record that attachments, tags, tasks and custom fields hang on
  static readonly RESOURCE_PARENT_TYPE_ID = 1;
  static readonly ANSWER_PARENT_TYPE_ID = 2;
  static readonly SUPPLIER_PARENT_TYPE_ID = 3;
  static readonly EQUIPMENT_PARENT_TYPE_ID = 4;
  static readonly SITE_PARENT_TYPE_ID = 5;
  static readonly USER_PARENT_TYPE_ID = 6;
  static readonly STAFF_PARENT_TYPE_ID = 7;
  static readonly ACTION_PARENT_TYPE_ID = 8;
  static readonly EQUIPMENT_CATEGORY_PARENT_TYPE_ID = 9;
  static readonly USER_GROUP_PARENT_TYPE_ID = 11;
  static readonly SITE_CATEGORY_PARENT_TYPE_ID = 12;
  static readonly INCIDENT_PARENT_TYPE_ID = 13;
  static readonly FORM_PARENT_TYPE_ID = 15;
  static readonly FORM_INSTANCE_PARENT_TYPE_ID = 16;
  static readonly SENSOR_READING_PARENT_TYPE_ID = 19;
  static readonly WORKFLOW_CONTAINER_PARENT_TYPE_ID = 20;
  static readonly NO_PARENT_TYPE_ID = -1;

  // owners by which resources are searched
  static readonly USERS_PARENT_TYPE_NAME = 'users';
  static readonly SITES_PARENT_TYPE_NAME = 'sites';
  static readonly EQUIPMENTS_PARENT_TYPE_NAME = 'equipments';
  static readonly SUPPLIERS_PARENT_TYPE_NAME = 'suppliers';

  static readonly CHECK_IN_OUT_TYPE = 'Check In';
  /** The organisation's `mobileHomePage` that makes the home page the first page. */
  static readonly DEFAULT_MAIN_PAGE_HOME = 'checkIn';
  static readonly EQUIPMENT_CATEGORY_SEQUENCE_SETTING = 'isSequence';

  // which readings of a temperature probe an answer keeps
  static readonly BUTTON_RECORD = 1;
  static readonly HIGH_RECORD = 2;
  static readonly LOW_RECORD = 3;
  static readonly ALL_TEMP_RECORD = 4;

  // answer types, as the server sends and stores them
  static readonly SHORT_TEXT_ANSWER_TYPE = 'Short Text';
  static readonly NUMERIC_ANSWER_TYPE = 'Numeric';
  static readonly YES_NO_ANSWER_TYPE = 'Yes/No';
  static readonly YES_NO_NA_ANSWER_TYPE = 'Yes/No/NA';
  static readonly OK_NA_ANSWER_TYPE = 'OK/NA';
  static readonly DATE_ANSWER_TYPE = 'Date';
  static readonly HEADER_ANSWER_TYPE = 'Header';
  static readonly TIME_ANSWER_TYPE = 'Time';
  static readonly DATE_TIME_ANSWER_TYPE = 'Date/Time';
  static readonly ADD_IMAGE_ANSWER_TYPE = 'Capture Image/Video';
  static readonly INSTRUCTIONS_ANSWER_TYPE = 'Instructions';
  static readonly STAR_RATING_ANSWER_TYPE = 'Star Rating (1-5)';
  static readonly MULTI_CHOICE_ANSWER_TYPE = 'Multi-Choice';
  static readonly MULTI_CHOICE_MULTI_SELECT_ANSWER_TYPE = 'Multi-Choice - Multi Select';
  static readonly STAFF_LIST_SELECT_ANSWER_TYPE = 'Staff List - Select From';
  static readonly SUPPLIER_LIST_SELECT_ANSWER_TYPE = 'Supplier List - Select From';
  static readonly RESOURCE_LIST_SELECT_ANSWER_TYPE = 'Resources - Select From';
  static readonly SIGNATURE_ANSWER_TYPE = 'Signature Capture';
  static readonly QR_CODE_ANSWER_TYPE = 'QR Code';
  static readonly BARCODE_CODE_ANSWER_TYPE = 'Barcode';
  static readonly MULTILINE_TEXT_ANSWER_TYPE = 'Multiline Text';
  static readonly ADDRESS_ANSWER_TYPE = 'Address';
  static readonly EMAIL_ADDRESS_ANSWER_TYPE = 'Email Address';
  static readonly PHONE_NUMBER_ANSWER_TYPE = 'Phone Number';
  static readonly URL_ANSWER_TYPE = 'URL';
  static readonly CHECK_BOX_ANSWER_TYPE = 'CheckBox';
  static readonly SECTION_ANSWER_TYPE = 'Section';
  static readonly EQUIPMENT_LIST_ANSWER_TYPE = 'Plant List - Select From';
  static readonly EQUIPMENT_CATEGORY_ANSWER_TYPE = 'Equipment Category';
  static readonly RISK_MATRIX_ANSWER_TYPE = 'Risk Matrix';
  static readonly HAZARD_RISKS_ANSWER_TYPE = 'Hazards/Risks - Select From';
  static readonly ACTION_CONTROL_MEASURES_ANSWER_TYPE = 'Action Control Measures - Select From';
  static readonly FOOD_ITEMS_ANSWER_TYPE = 'Food Items - Select From';
  static readonly YES_NO_REASON_ANSWER_TYPE = 'Yes/No + Reason';
  static readonly NO_YES_REASON_ANSWER_TYPE = 'No/Yes + Reason';
  static readonly NA_YES_NO_REASON_ANSWER_TYPE = 'NA/Yes/No + Reason';
  static readonly NA_NO_YES_REASON_ANSWER_TYPE = 'NA/No/Yes + Reason';
  static readonly STAFF_MULTI_SELECT_ANSWER_TYPE = 'Multi-select from Staff';
  static readonly MAINTENANCE_VALUE = 'Maintenance Value';
  static readonly LINK_TO_COMPLETED_FORM_ANSWER_TYPE = 'Link to Completed Form';
  static readonly CONDITIONAL_SECTION_HEADER = 'CSH';
  static readonly BLUETOOTH_TEMP_ANSWER_TYPE = 'BTR';
  static readonly TEMP_PROFILE_ANSWER_TYPE = 'Temperature Profile';
  static readonly SELECTED_RESOURCE_ANSWER_TYPE = 'SR';

  // types outside the list: hazards, and rows that only the form page knows
  static readonly HAZARD_BOARD_ANSWER_TYPE = 'Hazard Board';
  static readonly FORM_ACTION_REQUIRED = 'FORM_ACTION_REQUIRED';
  static readonly FORM_REPEAT_QUESTION = 'FORM_REPEAT_QUESTION';
  static readonly FORM_REPEAT_SECTION = 'FORM_REPEAT_SECTION';

  static readonly ATTACHMENT_SIZE_THRESHOLD_MB = 5;
  static readonly DEFAULT_MAX_FILE_SIZE = 50;
  static readonly MAX_MULTI_SELECT_ANSWER_LENGTH = 1900;
  static readonly ACCEPTED_FILE_TYPES =
    'image/png,image/jpg,image/jpeg,image/jfif,image/gif,image/svg,image/svg+xml,video/mp4,video/f4v,video/wmv,video/mov,video/quicktime,video/ogg,video/webm,video/swf,video/mpeg,application/pdf';
  static readonly ACCEPTED_IMAGE_FILE_TYPES = 'image/png,image/jpg,image/jpeg,image/gif,image/svg,image/svg+xml';

  static readonly EQUIPMENT_LOWER_WARNING_MESSAGE = 'The value you have entered is lower than recommended.';
  static readonly EQUIPMENT_UPPER_WARNING_MESSAGE = 'The value you have entered is higher than recommended.';
  static readonly EQUIPMENT_LOWER_AUTO_REJECT_MESSAGE = 'The value you have entered is below the auto-reject limit.';
  static readonly EQUIPMENT_UPPER_AUTO_REJECT_MESSAGE = 'The value you have entered is above the auto-reject limit.';

  static get currentServerUrl(): string | undefined {
    return currentServerUrl;
  }

  static setServer(url: string): void {
    currentServerUrl = url;
  }
}

/** The answer types that this version of the app can edit. */
export const ANSWER_TYPE_LIST = [
  Configuration.SHORT_TEXT_ANSWER_TYPE,
  Configuration.NUMERIC_ANSWER_TYPE,
  Configuration.YES_NO_ANSWER_TYPE,
  Configuration.YES_NO_NA_ANSWER_TYPE,
  Configuration.OK_NA_ANSWER_TYPE,
  Configuration.DATE_ANSWER_TYPE,
  Configuration.HEADER_ANSWER_TYPE,
  Configuration.TIME_ANSWER_TYPE,
  Configuration.DATE_TIME_ANSWER_TYPE,
  Configuration.ADD_IMAGE_ANSWER_TYPE,
  Configuration.INSTRUCTIONS_ANSWER_TYPE,
  Configuration.STAR_RATING_ANSWER_TYPE,
  Configuration.MULTI_CHOICE_ANSWER_TYPE,
  Configuration.MULTI_CHOICE_MULTI_SELECT_ANSWER_TYPE,
  Configuration.STAFF_LIST_SELECT_ANSWER_TYPE,
  Configuration.SUPPLIER_LIST_SELECT_ANSWER_TYPE,
  Configuration.RESOURCE_LIST_SELECT_ANSWER_TYPE,
  Configuration.SIGNATURE_ANSWER_TYPE,
  Configuration.QR_CODE_ANSWER_TYPE,
  Configuration.BARCODE_CODE_ANSWER_TYPE,
  Configuration.MULTILINE_TEXT_ANSWER_TYPE,
  Configuration.ADDRESS_ANSWER_TYPE,
  Configuration.EMAIL_ADDRESS_ANSWER_TYPE,
  Configuration.PHONE_NUMBER_ANSWER_TYPE,
  Configuration.URL_ANSWER_TYPE,
  Configuration.CHECK_BOX_ANSWER_TYPE,
  Configuration.SECTION_ANSWER_TYPE,
  Configuration.EQUIPMENT_LIST_ANSWER_TYPE,
  Configuration.EQUIPMENT_CATEGORY_ANSWER_TYPE,
  Configuration.RISK_MATRIX_ANSWER_TYPE,
  Configuration.HAZARD_RISKS_ANSWER_TYPE,
  Configuration.ACTION_CONTROL_MEASURES_ANSWER_TYPE,
  Configuration.FOOD_ITEMS_ANSWER_TYPE,
  Configuration.YES_NO_REASON_ANSWER_TYPE,
  Configuration.NO_YES_REASON_ANSWER_TYPE,
  Configuration.NA_YES_NO_REASON_ANSWER_TYPE,
  Configuration.NA_NO_YES_REASON_ANSWER_TYPE,
  Configuration.STAFF_MULTI_SELECT_ANSWER_TYPE,
  Configuration.MAINTENANCE_VALUE,
  Configuration.LINK_TO_COMPLETED_FORM_ANSWER_TYPE,
  Configuration.CONDITIONAL_SECTION_HEADER,
  Configuration.BLUETOOTH_TEMP_ANSWER_TYPE,
  Configuration.TEMP_PROFILE_ANSWER_TYPE,
  Configuration.SELECTED_RESOURCE_ANSWER_TYPE,
] as const;

export type AnswerType = (typeof ANSWER_TYPE_LIST)[number];

/** The editions as the server's constants name them. */
export const OZT_PRODUCT_CODE = 'OSTREL_PRO';
export const KVO_PRODUCT_CODE = 'KELVO_PRO';
export const DEFAULT_COUNTRY_CODE = 'NZ';
