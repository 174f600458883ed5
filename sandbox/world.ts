import type { Account } from './accounts.ts';
import { makeBulletins } from './bulletins.ts';
import type { DemoAccount, Edition } from './demo-accounts.ts';
import { makeSensors } from './dashboard.ts';
import type { DemoOrganisation } from './demo-organisation.ts';
import { makeEquipment } from './equipment.ts';
import { photoFiles } from './equipment-photos.ts';
import { makeForms } from './forms.ts';
import { makeHazards } from './hazards.ts';
import { libraryFiles } from './library.ts';
import type { Message } from './messages.ts';
import type { Sketch } from './organisation-sketches.ts';
import { makeOrganisation } from './organisations.ts';
import { makePeople } from './people.ts';
import { makeReports } from './reports.ts';
import { makeTasks } from './tasks.ts';
import { makeUsers } from './users.ts';
import { makeWorkflows } from './workflows.ts';

/** All that one of an edition's servers keeps: every domain's lists, those of all organisations together. */
export type World = Lists & {
  edition: Edition;
  accounts: Account[];
  messages: Message[];
  uploads: Map<string, File>;
  now: number;
};

type Lists = ReturnType<typeof makeLists>;

export function makeWorld(
  edition: Edition,
  sketches: Sketch[],
  people: DemoAccount[],
  accounts: Account[],
  messages: Message[],
  now: number,
): World {
  const organisations = sketches.map(sketch => makeLists(edition, sketch, people, now));
  const lists = Object.fromEntries(
    Object.keys(organisations[0]).map(name => [
      name,
      organisations.flatMap(lists => lists[name as keyof Lists] as unknown[]),
    ]),
  );
  const { attachments, bulletins, equipmentPhotos, workflowBulletins } = lists as Lists;
  const uploads = new Map([...libraryFiles(attachments), ...photoFiles(equipmentPhotos)]);
  attachments.push(...equipmentPhotos);
  bulletins.push(...workflowBulletins);
  bulletins.sort((one, other) => other.whenCreated! - one.whenCreated!);
  return { ...(lists as Lists), edition, accounts, messages, uploads, now };
}

function makeLists(edition: Edition, sketch: Sketch, accounts: DemoAccount[], now: number) {
  const own = makeOrganisation(sketch, now);
  const users = makeUsers(sketch, accounts, now);
  const { organisationId, firstId, size = 'demo' } = sketch;
  const organisation: DemoOrganisation = { organisationId, firstId, edition, size, sites: own.sites, users, now };
  const people = makePeople(organisation);
  const forms = makeForms(organisation);
  return {
    ...own,
    users,
    ...people,
    ...makeEquipment(organisation),
    ...forms,
    ...makeBulletins(organisation),
    ...makeHazards(organisation),
    ...makeTasks(organisation, forms.forms, people.resources),
    ...makeReports(organisation),
    ...makeSensors(organisation),
    ...makeWorkflows(organisation, forms),
  };
}
