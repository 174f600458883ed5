import type { Bulletin } from '../src/app/bulletins/bulletin';
import type { User } from '../src/app/signin/user';
import { newId } from './ids.ts';
import { type Call, type Calls, Refusal } from './call.ts';
import { type DemoOrganisation, systemForms } from './demo-organisation.ts';
import { systemFormId } from './forms.ts';

const HOUR = 3_600_000;
const DAY = 24 * HOUR;

const admin = 2;
const fieldWorker = 3;
const manager = 4;
const contractor = 6;

const staffParentType = 7;

/** A small organisation has nobody in some roles; its first user does their work. */
export const inRole = (users: User[], roleId: number): User => users.find(user => user.roleId === roleId) ?? users[0];

/** The last minute of a day that lies so far ahead or behind, as the app sets it. */
export const endOfDay = (now: number, inDays: number): number => new Date(now + inDays * DAY).setHours(23, 59, 0, 0);

interface MessageSketch {
  from: number;
  /** One role, several, or everybody. */
  to?: number[];
  hoursAgo: number;
  text: string;
  onWeb?: boolean;
  read?: boolean;
  opens?: (firstId: number) => Partial<Bulletin>;
}

interface ActionSketch {
  for: number;
  dueInDays: number;
  text: string;
  priority?: Bulletin['priority'];
  colour?: string;
  status?: Bulletin['status'];
  closedNote?: string;
}

const messages: Record<DemoOrganisation['edition'], MessageSketch[]> = {
  kelvo: [
    { from: manager, hoursAgo: 3, text: 'Crane lift on Thursday from 7:00 to 9:30. Keep out of the marked area.' },
    {
      from: manager,
      to: [fieldWorker],
      hoursAgo: 5,
      text: 'Bring the torque wrench back to the workshop tonight, please.',
    },
    {
      from: fieldWorker,
      to: [manager],
      hoursAgo: 20,
      text: 'The eastern gate does not lock. I have put a chain on it.',
    },
    {
      from: admin,
      hoursAgo: 28,
      onWeb: true,
      text: 'The new site induction replaces the paper one from Monday.',
      opens: firstId => ({
        opensInitialFormId: systemForms.siteInduction,
        opensFormId: systemFormId(firstId, systemForms.siteInduction),
        opensFormName: 'Site induction',
        opensResourceId: firstId + 1,
        opensResourceName: 'Site safety plan',
      }),
    },
    {
      from: manager,
      to: [fieldWorker, contractor],
      hoursAgo: 49,
      text: 'Toolbox talk tomorrow at 6:45: work near open water.',
    },
    { from: contractor, to: [manager], hoursAgo: 74, text: 'Scaffold bay 3 is tagged and ready for inspection.' },
    {
      from: admin,
      hoursAgo: 170,
      onWeb: true,
      read: true,
      text: 'Flu jabs are free for everybody on site this month.',
      opens: () => ({ opensURL: 'https://health.example/flu' }),
    },
  ],
  ostrel: [
    {
      from: manager,
      hoursAgo: 2,
      text: 'The walk-in chiller is serviced at 14:00. Move the dairy to chiller 2 before that.',
    },
    {
      from: manager,
      to: [fieldWorker],
      hoursAgo: 6,
      text: 'Thirty covers more tonight. Can you start on the stock at three?',
    },
    {
      from: fieldWorker,
      to: [manager],
      hoursAgo: 19,
      text: 'The fish came in at 6 °C. I sent it back and told the supplier.',
    },
    {
      from: admin,
      hoursAgo: 30,
      onWeb: true,
      text: 'New allergen chart: sesame is now in the house dressing.',
      opens: firstId => ({ opensResourceId: firstId + 5, opensResourceName: 'Allergen matrix, spring menu' }),
    },
    {
      from: manager,
      to: [fieldWorker, contractor],
      hoursAgo: 52,
      text: 'Deep clean on Sunday from 8:00, kitchen closed.',
    },
    {
      from: admin,
      hoursAgo: 160,
      onWeb: true,
      read: true,
      text: 'We passed the council audit with an A. Thank you all.',
    },
  ],
};

const actions: Record<DemoOrganisation['edition'], ActionSketch[]> = {
  kelvo: [
    {
      for: fieldWorker,
      dueInDays: 0,
      text: 'Fix the handrail at the top of stair 2',
      priority: 'High',
      colour: 'marker-red',
    },
    { for: fieldWorker, dueInDays: 3, text: 'Replace the empty eyewash bottles in the site office' },
    {
      for: manager,
      dueInDays: -2,
      text: 'Order a new spill kit for the fuel store',
      priority: 'High',
      status: 'Started',
    },
    { for: contractor, dueInDays: 1, text: 'Close the gap in the edge protection on level 4', colour: 'marker-orange' },
    {
      for: fieldWorker,
      dueInDays: -4,
      text: 'Cover the open trench by the boat ramp',
      status: 'Done',
      closedNote: 'Steel plates laid and pinned',
    },
  ],
  ostrel: [
    { for: fieldWorker, dueInDays: 0, text: 'Clean the seals of fridge 3', priority: 'High', colour: 'marker-red' },
    { for: fieldWorker, dueInDays: 2, text: 'Relabel the dry store by date' },
    { for: manager, dueInDays: -1, text: 'Replace the cracked chopping boards', status: 'Started' },
    { for: contractor, dueInDays: 4, text: 'Refill the bait stations behind the bins', colour: 'marker-yellow' },
    {
      for: manager,
      dueInDays: -5,
      text: 'Calibrate the two probes that read high',
      status: 'Done',
      closedNote: 'Both within 0.5 °C in ice water',
    },
  ],
};

export function makeBulletins(organisation: DemoOrganisation): { bulletins: Bulletin[] } {
  const { edition, size, firstId } = organisation;
  const rounds = size === 'large' ? 42 : 1;
  const bulletins = Array.from({ length: rounds }, (_, round) => [
    ...messages[edition].map(sketch => message(organisation, sketch, round)),
    ...actions[edition].map(sketch => action(organisation, sketch, round)),
  ]).flat();
  const withIds = bulletins.map((bulletin, index) => ({
    ...bulletin,
    bulletinId: firstId + index,
    assignments: bulletin.assignments?.map(assignment => ({ ...assignment, assignmentId: firstId + index })),
  }));
  return { bulletins: withIds };
}

function message(
  { firstId, organisationId, users, now }: DemoOrganisation,
  sketch: MessageSketch,
  round: number,
): Bulletin {
  const recipients = (sketch.to ?? []).map(role => inRole(users, role));
  const sent = now - sketch.hoursAgo * HOUR - round * 7 * DAY;
  const [recipient] = recipients.length === 1 ? recipients : [];
  return {
    bulletinId: null,
    organisationId,
    message: sketch.text,
    type: sketch.onWeb ? 'ManualWeb' : 'ManualMobile',
    isAction: false,
    status: sketch.read || round ? 'read' : '',
    publishTime: sent,
    publishUntil: sent,
    targetUserId: recipient?.userId ?? null,
    concatenatedTargetUserIds: recipients.length > 1 ? recipients.map(user => user.userId).join(',') : null,
    staffId: recipient?.staffId ?? null,
    staffName: recipient ? `${recipient.firstName} ${recipient.lastName}` : null,
    canDelete: !sketch.onWeb,
    ...sketch.opens?.(firstId),
    ...writtenBy(inRole(users, sketch.from), sent),
  };
}

function action(organisation: DemoOrganisation, sketch: ActionSketch, round: number): Bulletin {
  const { organisationId, sites, users, now } = organisation;
  const responsible = inRole(users, sketch.for);
  return {
    bulletinId: null,
    organisationId,
    message: sketch.text,
    type: 'ManualMobile',
    isAction: true,
    status: sketch.status ?? 'To Do',
    siteId: sites[round % (sites.length || 1)]?.siteId ?? null,
    staffId: responsible.staffId,
    staffName: `${responsible.firstName} ${responsible.lastName}`,
    assignmentListNames: `${responsible.firstName} ${responsible.lastName}`,
    assignments: [{ parentTypeId: staffParentType, parentId: responsible.staffId }],
    whenDue: endOfDay(now, sketch.dueInDays + round),
    priority: sketch.priority ?? 'Normal',
    colour: sketch.colour ?? null,
    closedNote: sketch.closedNote ?? null,
    canDelete: true,
    ...writtenBy(inRole(users, manager), now - (8 + round) * DAY),
  };
}

const writtenBy = ({ firstName, lastName, userId, staffId }: User, when: number): Partial<Bulletin> => ({
  firstName,
  lastName,
  createdByUserId: userId,
  createdByStaffId: staffId,
  modifiedByUserId: userId,
  whenCreated: when,
  whenLastModified: when,
});

/** Everybody sees the organisation's corrective actions, a supplier's people only their own; letters stay private. */
function concerns(bulletin: Bulletin, { world, user }: Call): boolean {
  const colleagues = world.users.filter(({ organisationId, supplierId, userId }) =>
    user.supplierId ? organisationId === user.organisationId && supplierId === user.supplierId : userId === user.userId,
  );
  if (bulletin.isAction) {
    return !user.supplierId || colleagues.some(({ staffId }) => staffId === bulletin.staffId);
  }
  const recipients = [bulletin.targetUserId, ...(bulletin.concatenatedTargetUserIds ?? '').split(',')]
    .filter(Boolean)
    .map(Number);
  return (
    (!recipients.length && !bulletin.staffId) ||
    colleagues.some(
      ({ staffId, userId }) =>
        recipients.includes(userId) || staffId === bulletin.staffId || userId === bulletin.createdByUserId,
    )
  );
}

function find(call: Call, id: number | null): Bulletin {
  const { world, organisationId } = call;
  const bulletin = world.bulletins.find(held => held.bulletinId === id && held.organisationId === organisationId);
  if (!bulletin || !concerns(bulletin, call)) throw new Refusal(404, 'There is no such message');
  return bulletin;
}

export const bulletinCalls: Calls = {
  'GET /api/bulletins': call => {
    const { world, organisationId, query, user } = call;
    if (user.supplierId && Number(query.supplierId) !== user.supplierId) {
      throw new Refusal(403, 'You may load only what concerns your company');
    }
    return world.bulletins.filter(bulletin => bulletin.organisationId === organisationId && concerns(bulletin, call));
  },

  'POST /api/bulletins/saveAll': ({ world, body, user, organisationId }) => {
    const now = Date.now();
    const saved = (body as Bulletin[]).map(bulletin => ({
      ...bulletin,
      ...writtenBy(user, now),
      bulletinId: newId(),
      organisationId,
    }));
    world.bulletins.unshift(...saved.toReversed());
    return saved;
  },

  'POST /api/bulletins/updateStatus': call => {
    const { id, status } = call.body as { id: number; status: Bulletin['status'] };
    return Object.assign(find(call, id), { status, whenLastModified: Date.now() });
  },

  'POST /api/bulletins/update': call => {
    const changed = call.body as Bulletin;
    return Object.assign(find(call, changed.bulletinId), changed, { whenLastModified: Date.now() });
  },
};
