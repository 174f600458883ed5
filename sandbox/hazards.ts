import type { Hazard, HazardBoard } from '../src/app/work/hazard';
import { inRole } from './bulletins.ts';
import { type Call, type Calls, Refusal } from './call.ts';
import { type DemoOrganisation, hazardBoardQuestionId, systemForms } from './demo-organisation.ts';
import { systemFormId } from './forms.ts';
import { idsIn } from './ids.ts';
import { withUnsetFields } from './unset-fields.ts';

const DAY = 24 * 3_600_000;
const fieldWorker = 3;
const manager = 4;

interface HazardSketch {
  text: string;
  consequence: number;
  likelihood: number;
  categories: string[];
  measures: string[];
  ppe: string[];
  status?: Hazard['unitSymbol'];
  liveForDays?: number;
  daysOld: number;
}

const hazards: HazardSketch[] = [
  {
    text: 'Open edge on level 4, north side',
    consequence: 5,
    likelihood: 2,
    categories: ['Working at height'],
    measures: ['Guard rail and toe board', 'Harness beyond the line'],
    ppe: ['Hard Hat with Strap', 'Safety Harness', 'Lanyard'],
    daysOld: 12,
  },
  {
    text: 'Delivery trucks reversing at the eastern gate',
    consequence: 4,
    likelihood: 3,
    categories: ['Traffic'],
    measures: ['Spotter for every delivery', 'Marked walkway'],
    ppe: ['Hi Viz', 'Safety Boots'],
    daysOld: 30,
  },
  {
    text: 'Crane lift over the car park',
    consequence: 5,
    likelihood: 1,
    categories: ['Lifting'],
    measures: ['Exclusion zone', 'Radio contact with the operator'],
    ppe: ['Hard Hat', 'Hi Viz'],
    status: 'LiveUntil',
    liveForDays: 3,
    daysOld: 1,
  },
  {
    text: 'Dust from cutting concrete',
    consequence: 3,
    likelihood: 4,
    categories: ['Health'],
    measures: ['Wet cutting only', 'Extraction indoors'],
    ppe: ['Respirator', 'Eye Protection', 'Knee pads'],
    daysOld: 6,
  },
  {
    text: 'Trench by the boat ramp',
    consequence: 4,
    likelihood: 2,
    categories: ['Excavation'],
    measures: ['Filled in on Tuesday'],
    ppe: ['Safety Boots'],
    status: 'NotLive',
    daysOld: 20,
  },
];

interface HazardAcknowledgement {
  organisationId: number;
  userId: number;
  answerIds: number[];
}

/** A board for every site but the last one, which has none yet. */
export function makeHazards(organisation: DemoOrganisation) {
  const { organisationId, firstId, sites, users } = organisation;
  const hazardBoards = sites.slice(0, -1).map((_, index) => hazardBoard(organisation, index));
  const hazardAcknowledgements: HazardAcknowledgement[] = hazardBoards.slice(0, 1).map(() => ({
    organisationId,
    userId: inRole(users, fieldWorker).userId,
    answerIds: [firstId, firstId + 1],
  }));
  return { hazardBoards, hazardAcknowledgements };
}

function hazardBoard(organisation: DemoOrganisation, index: number): HazardBoard {
  const { organisationId, firstId, sites, users, now } = organisation;
  const author = inRole(users, manager);
  const formInstanceId = firstId + 9000 + index;
  return {
    formInstanceId,
    localId: formInstanceId,
    formId: systemFormId(firstId, systemForms.hazardBoard),
    initialFormId: systemForms.hazardBoard,
    formName: 'Hazard board',
    organisationId,
    siteId: sites[index].siteId,
    siteName: sites[index].name,
    whenCreated: now - 60 * DAY,
    createdByStaffId: author.staffId,
    answers: hazards.map((sketch, place): Hazard => {
      const whenCreated = now - sketch.daysOld * DAY;
      return {
        answerId: firstId + index * hazards.length + place,
        questionId: hazardBoardQuestionId,
        repeatId: place,
        answerTypeIdentifier: 'Hazard Board',
        answerText: sketch.text,
        lowerWarning: sketch.consequence,
        answerNumeric: sketch.likelihood,
        unitSymbol: sketch.status ?? 'Ongoing',
        upperWarning: sketch.liveForDays ? now + sketch.liveForDays * DAY : null,
        correctAnswer: sketch.categories.join('|'),
        notes: sketch.measures.join('|'),
        unitName: sketch.ppe.join('|'),
        attachments: [],
        createdByStaffId: author.staffId,
        lastModifiedByStaffId: author.staffId,
        staffName: `${author.firstName} ${author.lastName}`,
        whenCreated,
        whenLastModifiedInMobile: whenCreated,
      };
    }),
  };
}

/** Whoever has read a hazard has not read what it says now. */
export function askToReadAgain({ world }: Call, answerId: number): void {
  for (const acknowledgement of world.hazardAcknowledgements) {
    acknowledgement.answerIds = acknowledgement.answerIds.filter(id => id !== answerId);
  }
}

export const hazardCalls: Calls = {
  'GET /api/formInstances/loadHazardBoard': ({ world, organisationId, user, query }): HazardBoard | null => {
    const siteId = Number(query.siteId);
    if (!world.sites.some(site => site.siteId === siteId && site.organisationId === organisationId)) {
      throw new Refusal(404, 'Your organisation has no such site');
    }
    const board = world.hazardBoards.find(board => board.siteId === siteId);
    const acknowledged = world.hazardAcknowledgements.find(({ userId }) => userId === user.userId)?.answerIds ?? [];
    return board ? withUnsetFields({ ...board, acknowledgedAnswerIds: acknowledged.join(',') }) : null;
  },
  'POST /api/userAcknowledgement': ({ world, organisationId, user, body }) => {
    const { formInstanceId, hazardIds } = body as { formInstanceId: number; hazardIds: string };
    const board = world.hazardBoards.find(
      board => board.formInstanceId === formInstanceId && board.organisationId === organisationId,
    );
    if (!board) throw new Refusal(404, 'Your organisation has no such hazard board');
    const { userId } = user;
    const held = world.hazardAcknowledgements.find(acknowledgement => acknowledgement.userId === userId);
    const acknowledgement = held ?? { organisationId, userId, answerIds: [] };
    if (!held) world.hazardAcknowledgements.push(acknowledgement);
    acknowledgement.answerIds = [...new Set([...acknowledgement.answerIds, ...idsIn(hazardIds)])];
    return acknowledgement;
  },
};
