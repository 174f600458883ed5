import type { EditFieldParams } from '../forms/answers/edit-field-params';
import type { Site } from './site';

type TextKey = { [Key in keyof Site]-?: Site[Key] extends string | null ? Key : never }[keyof Site];

/** A text of a site, edited as the answer to a question. */
export interface SiteField {
  key: TextKey;
  answerType: EditFieldParams['answerType'];
  questionText: string;
}

/** One for which places are suggested. */
export interface AddressField {
  key: 'address' | 'medicalCentreAddress';
}

const text = (key: TextKey, questionText: string): SiteField => ({ key, answerType: 'Short Text', questionText });

/** In the order of the page. */
export const siteSections: { title?: string; fields: (SiteField | AddressField)[] }[] = [
  {
    fields: [
      text('name', 'Site Name'),
      { key: 'address' },
      text('category', 'Category'),
      { key: 'email', answerType: 'Email Address', questionText: 'Email Address' },
      { key: 'phoneNumber', answerType: 'Phone Number', questionText: 'Phone Number' },
      text('contactName', 'Contact Person'),
      text('projectManager', 'Project Manager'),
      text('safetyManager', 'Safety Manager'),
      text('notes', 'Notes'),
      text('entryNotes', 'Entry Notes'),
    ],
  },
  {
    title: 'Health and Safety',
    fields: [
      text('firstAidLocation', 'First aid location'),
      text('fireFightingEquipmentLocation', 'Fire fighting equipment location'),
      text('medicalCentreName', 'Medical centre name'),
      { key: 'medicalCentreAddress' },
      text('medicalCentrePhoneNumber', 'Medical centre phone number'),
    ],
  },
];
