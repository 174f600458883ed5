import type { Resource } from '../src/app/library/resource';
import type { ResourceCategory } from '../src/app/signin/organisation';
import type { DemoOrganisation } from './demo-organisation.ts';

type ByEdition<T> = Record<DemoOrganisation['edition'], T>;

export const resourceType = {
  document: 1,
  foodItem: 2,
  hazard: 3,
  actionControl: 4,
  certificate: 5,
  correctiveAction: 6,
  folder: 7,
  playlistAlbum: 8,
  playlistItem: 9,
};

/** What a sketch leaves out is told by where it stands. */
export type ResourceSketch = Partial<Resource> & {
  name: string;
  /** Place of its category, or places joined by "|". */
  categories?: string;
  /** Days until it expires. */
  expiresIn?: number;
  /** It belongs to the organisation's first site. */
  isForSite?: boolean;
};

/** A folder or a playlist, and what is in it. */
interface Holder {
  name: string;
  holds: ResourceSketch[];
  userGroup?: string;
}

interface Library {
  categories: string[];
  folders: Holder[];
  certificates: ResourceSketch[];
  foodItems: ResourceSketch[];
  hazards: string[];
  actionControls: string[];
  /** With the types of form in which they are offered. */
  correctiveActions: [name: string, formTypeIds: string][];
  /** Each plays documents of the folders. */
  playlists: Holder[];
}

export const libraries: ByEdition<Library> = {
  kelvo: {
    categories: ['Plans', 'Data sheets', 'Certificates', 'Hazards and controls', 'Training'],
    folders: [
      {
        name: 'Site safety',
        holds: [
          { name: 'Site safety plan', categories: '0' },
          { name: 'Emergency response plan', categories: '0|4' },
          { name: 'Traffic management plan', categories: '0', isForSite: true },
          { name: 'Working at height: the basics', categories: '4' },
        ],
      },
      {
        name: 'Safety data sheets',
        holds: [
          { name: 'Diesel fuel', categories: '1' },
          { name: 'Contact adhesive', categories: '1' },
          { name: 'Form release oil', categories: '1' },
        ],
      },
    ],
    certificates: [
      { name: 'Crane inspection certificate', certificateNumber: 'CR-55120', status: 'Current', expiresIn: 140 },
      { name: 'Public liability insurance', certificateNumber: 'PL-208-771', status: 'Current', expiresIn: 33 },
      {
        name: 'Road occupation permit',
        certificateNumber: 'CAR-90417',
        status: 'Pending',
        approvalStatus: 'In Progress',
        isForSite: true,
      },
    ],
    foodItems: [],
    hazards: ['Working at height', 'Moving plant', 'Open excavation', 'Overhead power lines', 'Silica dust'],
    actionControls: ['Edge protection in place', 'Spotter for reversing plant', 'Trench shield', 'Water suppression'],
    correctiveActions: [
      ['Isolated and tagged out', '1|4'],
      ['Repaired on the spot', '1'],
      ['Work stopped until made safe', '1|2|4'],
    ],
    playlists: [
      {
        name: 'First week on site',
        userGroup: 'Carpenters',
        holds: [{ name: 'Emergency response plan' }, { name: 'Working at height: the basics' }],
      },
    ],
  },
  ostrel: {
    categories: ['Food control plan', 'Allergens', 'Certificates', 'Food items', 'Training'],
    folders: [
      {
        name: 'Food control plan',
        holds: [
          { name: 'Cooking and cooling', categories: '0|4' },
          { name: 'Cleaning schedule', categories: '0' },
          { name: 'Recall procedure', categories: '0' },
        ],
      },
      {
        name: 'Allergens',
        holds: [
          { name: 'Allergen matrix, spring menu', categories: '1' },
          { name: 'Talking to guests about allergens', categories: '1|4' },
        ],
      },
    ],
    certificates: [
      { name: 'Food control plan registration', certificateNumber: 'FCP-10338', status: 'Current', expiresIn: 61 },
      { name: 'Alcohol on-licence', certificateNumber: 'ON-4471', status: 'Current', expiresIn: 204 },
    ],
    foodItems: [
      { name: 'Chicken thigh', barcode: '9400501004417' },
      { name: 'Beef brisket', barcode: '9400501008125' },
      { name: 'Salmon fillet', barcode: '9400501002203' },
      { name: 'Fish chowder' },
      { name: 'Basmati rice', barcode: '9400501007746' },
      { name: 'Béarnaise sauce' },
    ],
    hazards: ['Hot oil', 'Wet floor', 'Undercooked poultry'],
    actionControls: ['Core temperature checked', 'Floor signs out', 'Separate boards and knives'],
    correctiveActions: [
      ['Thrown away', '1|3'],
      ['Cooked on until 75 °C', '1'],
      ['Moved to another chiller', '3'],
    ],
    playlists: [
      {
        name: 'New in the kitchen',
        userGroup: 'Kitchen',
        holds: [{ name: 'Cooking and cooling' }, { name: 'Talking to guests about allergens' }],
      },
    ],
  },
};

/** The customer catalogue files its articles under category 10; the others count from 1. */
export const resourceCategories = (edition: DemoOrganisation['edition']): ResourceCategory[] =>
  libraries[edition].categories.map((name, index) => ({
    resourceCategoryId: name === 'Food items' ? 10 : index + 1,
    name,
  }));
