import type { Supplier } from '../src/app/people/supplier';
import type { DemoOrganisation } from './demo-organisation.ts';

type ByEdition<T> = Record<DemoOrganisation['edition'], T>;

export interface StaffSketch {
  name: string;
  /** The groups that the person belongs to, joined by commas. */
  position: string;
  /** The job title. */
  employer: string;
  /** Place in the list of suppliers, for somebody who works for one. */
  supplier?: number;
  /** Has not chosen a PIN yet. */
  isNew?: boolean;
}

/** Group and job title of the people with an account, by role; anybody else runs the place. */
export const accountHolders: ByEdition<Record<number, Omit<StaffSketch, 'name'>>> = {
  kelvo: {
    2: { position: 'Site managers,First aiders', employer: 'Health and safety lead' },
    3: { position: 'Plant operators', employer: 'Excavator operator' },
    // a blank after a comma, as people type it
    4: { position: 'Site managers, First aiders', employer: 'Project manager' },
    6: { position: 'Scaffolders', employer: 'Leading scaffolder' },
  },
  ostrel: {
    2: { position: 'Managers,First aiders', employer: 'Operations manager' },
    3: { position: 'Kitchen', employer: 'Chef de partie' },
    4: { position: 'Managers,Kitchen', employer: 'Head chef' },
    6: { position: 'Maintenance', employer: 'Refrigeration engineer' },
    12: { position: 'Front of house', employer: 'Shift leader', isNew: true },
  },
};

/** People on the roster who have no account: they sign on a shared tablet. */
export const staffSketches: ByEdition<StaffSketch[]> = {
  kelvo: [
    { name: 'Tomasz Zielinski', position: 'Carpenters', employer: 'Leading hand carpenter' },
    { name: 'Anahera Walker', position: 'Plant operators,First aiders', employer: 'Crane operator' },
    { name: 'Rohan Patel', position: 'Carpenters', employer: 'Carpenter' },
    { name: 'Georgia Bell', position: 'Site managers', employer: 'Site engineer' },
    { name: 'Lemi Faleolo', position: 'Plant operators', employer: 'Roller operator' },
    { name: 'Owen Hughes', position: 'Carpenters', employer: 'Apprentice carpenter', isNew: true },
    { name: 'Agnieszka Nowak', position: 'Scaffolders', employer: 'Scaffolder', supplier: 0 },
    { name: 'Ben Tautahi', position: 'Scaffolders', employer: 'Scaffolder', supplier: 0 },
    { name: 'Chloe Martin', position: 'Traffic controllers', employer: 'Traffic controller', supplier: 4 },
    { name: 'Isaac Ng', position: 'Plant operators', employer: 'Labourer', isNew: true },
  ],
  ostrel: [
    { name: 'Emi Watanabe', position: 'Kitchen', employer: 'Sous chef' },
    { name: 'Luca Moretti', position: 'Kitchen', employer: 'Pizza chef' },
    { name: 'Ngaio Parata', position: 'Front of house,First aiders', employer: 'Floor manager' },
    { name: 'Priya Nair', position: 'Kitchen', employer: 'Pastry chef' },
    { name: 'Jack Sullivan', position: 'Front of house', employer: 'Barista' },
    { name: 'Manaia Tipene', position: 'Kitchen', employer: 'Kitchen hand', isNew: true },
    { name: 'Sofia Almeida', position: 'Front of house', employer: 'Waiter' },
    { name: 'Theo Clarke', position: 'Kitchen', employer: 'Dishwasher', isNew: true },
  ],
};

const firstNames = 'Ava Eli Mila Finn Ruby Hugo Isla Kahu Nora Zane Tia Marcus Leah Samir Joy Viktor'.split(' ');
const lastNames = 'Adler Brooks Chand Dixon Evans Fonoti Grant Huang Ihaka Jensen Kumar Lowe Mason Nolan Ryan'.split(
  ' ',
);

/** Names for as many people as a large organisation has; they repeat only after some thousand. */
export const nameOf = (index: number): string => {
  const round = Math.floor(index / (firstNames.length * lastNames.length));
  const middle = round ? ` ${String.fromCharCode(64 + round)}.` : '';
  return `${firstNames[index % firstNames.length]}${middle} ${lastNames[index % lastNames.length]}`;
};

type SupplierSketch = Pick<Supplier, 'contactName' | 'goodsSupplied'> & Partial<Supplier> & { name: string };

const services = { supplierTypeId: 2, supplierTypeName: 'Services' };

export const supplierSketches: ByEdition<SupplierSketch[]> = {
  kelvo: [
    {
      name: 'North Scaffolding',
      contactName: 'Piotr Nowak',
      goodsSupplied: 'Scaffolding|Edge protection',
      certificateNumber: 'SARN-20418',
      ...services,
    },
    { name: 'Firth Street Concrete', contactName: 'Dana Firth', goodsSupplied: 'Ready-mix concrete|Pumping' },
    { name: 'Upward Crane Hire', contactName: 'Malik Osei', goodsSupplied: 'Mobile cranes|Riggers', ...services },
    { name: 'Kauri Timber Merchants', contactName: 'Ruth Andersen', goodsSupplied: 'Framing timber|Plywood' },
    { name: 'Clearway Traffic', contactName: 'Chloe Martin', goodsSupplied: 'Traffic management', ...services },
    { name: 'Manukau Steel', contactName: 'Henry Lau', goodsSupplied: 'Reinforcing steel|Mesh' },
    {
      name: 'SafeHands Supplies',
      contactName: 'Mele Tonga',
      goodsSupplied: 'Gloves|Hard hats|Harnesses',
      organisationGroupId: 500,
    },
  ],
  ostrel: [
    {
      name: 'Coldchain Refrigeration',
      contactName: 'Hana Sato',
      goodsSupplied: 'Chiller service|Temperature sensors',
      ...services,
    },
    {
      name: 'Pukekohe Greens',
      contactName: 'Alice Grant',
      goodsSupplied: 'Vegetables|Herbs',
      deliveriesOnFriday: true,
    },
    {
      name: 'Gulf Fish Company',
      contactName: 'Rewi Kemp',
      goodsSupplied: 'Fish|Shellfish',
      certificateNumber: 'RFP-7731',
    },
    {
      name: 'Franklin Free Range',
      contactName: 'Joan Hill',
      goodsSupplied: 'Chicken|Eggs',
      certificateNumber: 'RFP-2290',
    },
    {
      name: 'Valley Dairy',
      contactName: 'Stefan Roth',
      goodsSupplied: 'Milk|Butter|Cream',
      deliveriesOnSaturday: true,
    },
    { name: 'Crisp Linen Service', contactName: 'Mina Park', goodsSupplied: 'Aprons|Tea towels', ...services },
    {
      name: 'Quiet Night Pest Control',
      contactName: 'Dev Arora',
      goodsSupplied: 'Pest control',
      organisationGroupId: 500,
      ...services,
    },
  ],
};
