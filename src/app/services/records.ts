import type { Bulletin } from '../bulletins/bulletin';
import type { CustomField } from '../equipment/custom-field';
import type {
  Equipment,
  EquipmentCategory,
  EquipmentCustomFieldValue,
  EquipmentQuickAccess,
  EquipmentSequence,
} from '../equipment/equipment';
import type { Answer, Form, FormInstance, Question } from '../forms/engine/form';
import type { Resource } from '../library/resource';
import type { Staff } from '../people/staff';
import type { Supplier } from '../people/supplier';
import type { DashboardStatistic, ManualTemperature, SensorAdmin, SensorReading } from '../reports/dashboard';
import type { FormReport, ReportDefinition, ReportQuestionSelection } from '../reports/form-report';
import type {
  ActivityType,
  FormCategory,
  Organisation,
  OrganisationDetails,
  ResourceCategory,
  SupplierType,
} from '../signin/organisation';
import type { User } from '../signin/user';
import type { CheckedInUser, Site, Visitor } from '../sites/site';
import type { ResourceReference, Tag, Task, TaskAssignment } from '../tasks/task';
import type { Hazard, HazardBoard } from '../work/hazard';
import type { ApprovalTask, WorkflowChildDetail, WorkflowContainer } from '../workflow/workflow-container';
import type { Attachment } from './attachment';
import type { GlobalConstant } from './global-constant';
import { date, dispensable, listOf, number, optional, record, type Shape, text, time } from './shape';

// What the app cannot do without in each record: its ids, and the texts and lists that it takes apart.

const filledText: Shape<string> = (value, name) => {
  if (!value) throw new TypeError(`${name} is missing`);
  return text(value, name);
};

// whatever answers in the server's place knows no product
export const globalConstant = record<GlobalConstant>({ product: filledText });

export const user = record<User>({
  userId: number,
  organisationId: number,
  organisationName: text,
  firstName: text,
  lastName: text,
  email: text,
});

export const organisation = record<Organisation>({ organisationId: number });
export const organisationDetails = record<OrganisationDetails>({
  organisation,
  formCategories: optional(listOf(record<FormCategory>({ name: text }))),
  activityTypes: optional(listOf(record<ActivityType>({ activityTypeId: number, name: text }))),
  supplierTypes: optional(listOf(record<SupplierType>({ supplierTypeId: number, name: text }))),
  resourceCategories: optional(listOf(record<ResourceCategory>({ resourceCategoryId: number, name: text }))),
});

export const site = record<Site>({
  siteId: number,
  name: text,
  pin: optional(text),
  allowedSupplierIds: optional(text),
});
export const checkedInUser = record<CheckedInUser>({ firstName: text, lastName: text });
export const visitor = record<Visitor>({ name: text });

export const staff = record<Staff>({
  staffId: number,
  firstName: text,
  lastName: text,
  pin: optional(text),
  position: optional(text),
});
export const supplier = record<Supplier>({ supplierId: number, name: optional(text), goodsSupplied: optional(text) });

const question = record<Question>({ questionId: number, questionText: text, answerType: text });
export const form = record<Form>({
  formId: number,
  name: text,
  questions: listOf(question),
  formCategory: optional(text),
  formTypeIcon: optional(text),
  timesOfDay: optional(text),
  daysOfWeek: optional(text),
  monthsOfYear: optional(text),
});

export const bulletin = record<Bulletin>({ message: text });
const bulletins = dispensable(listOf(bulletin));

/** Some answers hold a number where others have a text. */
const looseText: Shape<string | null> = value =>
  typeof value === 'string' || value === null || value === undefined ? (value as string | null) : String(value);

const answer = record<Answer>({ questionId: number, answerText: looseText, bulletins });
export const formInstance = record<FormInstance>({
  formId: number,
  localId: number,
  answers: optional(listOf(answer)),
  bulletins,
  formCategory: optional(text),
  formTypeIcon: optional(text),
});
const hazard = record<Hazard>({ questionId: number, correctAnswer: looseText, notes: looseText, unitName: looseText });
export const hazardBoard = record<HazardBoard>({
  formId: number,
  answers: optional(listOf(hazard)),
  acknowledgedAnswerIds: optional(text),
});

export const tag = record<Tag>({ name: text });
const attachments = optional(listOf(record<Attachment>({ fileName: text })));
export const equipment = record<Equipment>({
  plantId: number,
  name: text,
  attachments,
  customFields: optional(listOf(record<EquipmentCustomFieldValue>({ customFieldId: number }))),
  tagItems: optional(listOf(tag)),
});
export const equipmentCategory = record<EquipmentCategory>({
  plantCategoryId: number,
  name: text,
  categoryCustomFields: optional(listOf(record<{ customFieldId: number }>({ customFieldId: number }))),
  quickAccess: optional(listOf(record<EquipmentQuickAccess>({ parentId: number }))),
});
export const equipmentSequence = record<EquipmentSequence>({
  plantSequenceId: number,
  plants: listOf(record<EquipmentSequence['plants'][number]>({ plantId: number, name: text })),
});
export const customField = record<CustomField>({ customFieldId: number, parentTypeId: number, label: text });
export const sensor = record<SensorAdmin>({ sensorId: text, name: text });
export const sensorReading = record<SensorReading>({
  sensorId: text,
  receivedTime: time,
  temperature: number,
  voltage: optional(number),
});
export const manualTemperature = record<ManualTemperature>({
  plantCategoryName: text,
  equipmentName: text,
  date: time,
  temperature: number,
});
/** What is not counted is none. */
const count: Shape<number> = (value, name) => number(value ?? 0, name);
export const dashboardStatistic = record<DashboardStatistic>({
  date: number,
  completedForms: count,
  requiredForms: count,
});

export const resource = record<Resource>({
  resourceId: number,
  name: text,
  resourceCategoryName: optional(text),
  expiryDate: optional(date),
  issueDate: optional(date),
  whenLastPlayedByUser: optional(date),
  whenCreated: optional(date),
  whenLastModified: optional(date),
});

/** A task whose due time cannot be read has none. */
const dueTime: Shape<number | null> = (value, name) => (date(value, name) === null ? null : time(value, name));

export const task = record<Task>({
  bulletinId: number,
  whenDue: optional(dueTime),
  assignments: optional(listOf(record<TaskAssignment>({ parentTypeId: number }))),
  tagItems: optional(listOf(tag)),
  attachments,
  resourceReferences: optional(listOf(record<ResourceReference>({ resourceId: number }))),
});

/** A list that is not sent is an empty one. */
const someOf =
  <T>(shape: Shape<T>): Shape<T[]> =>
  (value, name) =>
    listOf(shape)(value ?? [], name);

const reportDefinition = record<ReportDefinition>({
  formId: number,
  selectedQuestions: someOf(
    record<ReportQuestionSelection>({ question: record<ReportQuestionSelection['question']>({ questionId: number }) }),
  ),
});
/** Stands for one that cannot be read: its report is listed as that of a form that is gone, and can be deleted. */
const noDefinition: ReportDefinition = {
  formId: -1,
  selectedQuestions: [],
  answerDateOption: { question: { questionId: -1 }, filtering: null, canAddFilter: true },
  historicDaysToLoad: 0,
};
export const formReport = record<FormReport>({
  formReportId: number,
  reportDetail: (value, name) => {
    try {
      // the server sends JSON text
      return reportDefinition(typeof value === 'string' ? JSON.parse(value) : value, name);
    } catch {
      return noDefinition;
    }
  },
});

export const workflowContainer = record<WorkflowContainer>({
  workflowContainerId: number,
  childDetails: someOf(record<WorkflowChildDetail>({ userGroup: optional(text) })),
  childApprovalTasks: someOf(record<ApprovalTask>({ approvalTaskId: number, internalApprovers: text })),
});
