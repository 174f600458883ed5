const admin = 2;
const fieldWorker = 3;
const manager = 4;
const contractor = 6;
const teamLeader = 12;
export const roleNames: Record<number, string> = {
  [admin]: 'admin',
  [fieldWorker]: 'field worker',
  [manager]: 'manager',
  [contractor]: 'contractor',
  [teamLeader]: 'team leader',
};

export type Edition = 'kelvo' | 'ostrel';

/** Somebody to sign in as. The e-mail address tells the name too. */
export interface DemoAccount {
  email: string;
  roleId: number;
  /** Names of the organisations in which the person is a user. */
  organisations: string[];
  note: string;
  /** The identity service asks for a second factor, which the app does not offer. */
  secondFactor?: boolean;
}

export const demoPasswords: Record<Edition, string> = { kelvo: 'kelvo-demo', ostrel: 'ostrel-demo' };

const largest =
  'The largest real sizes: 2,000 staff, 5,000 equipment items, 500 forms, 3,000 filled-in forms, 3,000 resources';

export const demoAccounts: Record<Edition, DemoAccount[]> = {
  kelvo: [
    {
      email: 'maya.reid@harbourworks.example',
      roleId: admin,
      organisations: ['Harbour Works'],
      note: 'Sees and changes everything',
    },
    {
      email: 'daniel.okafor@harbourworks.example',
      roleId: manager,
      organisations: ['Harbour Works'],
      note: 'Runs the sites',
    },
    {
      email: 'sina.leota@harbourworks.example',
      roleId: fieldWorker,
      organisations: ['Harbour Works'],
      note: 'Fills in the forms',
    },
    {
      email: 'piotr.nowak@northscaff.example',
      roleId: contractor,
      organisations: ['Harbour Works'],
      note: 'Works for a supplier and sees fewer pages',
    },
    {
      email: 'ines.carver@tideway.example',
      roleId: manager,
      organisations: ['Harbour Works', 'Tideway Roading'],
      note: 'Chooses between two organisations',
    },
    {
      email: 'noah.whitfield@bondifitout.example',
      roleId: manager,
      organisations: ['Bondi Fitout'],
      note: 'Lives on another server, to which the app is sent',
    },
    {
      email: 'kit.sayer@elsewhere.example',
      roleId: fieldWorker,
      organisations: [],
      note: 'Has an account but no organisation on any server',
    },
    {
      email: 'lena.brandt@harbourworks.example',
      roleId: manager,
      organisations: ['Harbour Works'],
      note: 'Needs a second factor and cannot sign in here',
      secondFactor: true,
    },
    { email: 'grace.tan@meridian.example', roleId: admin, organisations: ['Meridian Infrastructure'], note: largest },
  ],
  ostrel: [
    {
      email: 'aroha.king@fernandember.example',
      roleId: admin,
      organisations: ['Fern & Ember'],
      note: 'Sees and changes everything',
    },
    {
      email: 'marco.bianchi@fernandember.example',
      roleId: manager,
      organisations: ['Fern & Ember'],
      note: 'Runs the kitchen',
    },
    {
      email: 'tevita.moala@fernandember.example',
      roleId: fieldWorker,
      organisations: ['Fern & Ember'],
      note: 'Fills in the checks',
    },
    {
      email: 'hana.sato@coldchain.example',
      roleId: contractor,
      organisations: ['Fern & Ember'],
      note: 'Works for a supplier and sees fewer pages',
    },
    {
      email: 'joel.fraser@quayside.example',
      roleId: manager,
      organisations: ['Fern & Ember', 'Quayside Kitchens'],
      note: 'Chooses between two organisations',
    },
    {
      email: 'ruby.costa@yarradining.example',
      roleId: manager,
      organisations: ['Yarra Dining'],
      note: 'Lives on another server, to which the app is sent',
    },
    {
      email: 'sam.oduya@elsewhere.example',
      roleId: fieldWorker,
      organisations: [],
      note: 'Has an account but no organisation on any server',
    },
    {
      email: 'ana.ferreira@fernandember.example',
      roleId: teamLeader,
      organisations: ['Fern & Ember'],
      note: 'Starts today: chooses a PIN and draws a signature first',
    },
    { email: 'clara.voss@longtable.example', roleId: admin, organisations: ['Longtable Group'], note: largest },
  ],
};
