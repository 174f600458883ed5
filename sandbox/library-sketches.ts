import type { Resource } from '../src/app/library/resource';
import type { ActivityType, ResourceCategory } from '../src/app/signin/organisation';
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
  /** What kind of file it has; a PDF when absent, unless it is a link. */
  file?: 'image/svg+xml' | 'video/mp4' | 'none';
};

/** A folder or a playlist, and what is in it. */
interface Holder {
  name: string;
  holds: ResourceSketch[];
  userGroup?: string;
  /** The folder before it holds it. */
  isWithin?: boolean;
}

interface Library {
  categories: string[];
  folders: Holder[];
  certificates: ResourceSketch[];
  foodItems: ResourceSketch[];
  /** What people work at; their ids count from 1. */
  activities: string[];
  hazards: ResourceSketch[];
  actionControls: ResourceSketch[];
  /** With the types of form in which they are offered. */
  correctiveActions: [name: string, formTypeIds: string][];
  /** Each plays documents of the folders. */
  playlists: Holder[];
  /** Comes last, so that the ids of the others stay. */
  more: Holder[];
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
    activities: ['Work at height', 'Plant and traffic', 'Earthworks and services'],
    hazards: [
      { name: 'Working at height', activityTypeId: 1 },
      { name: 'Moving plant', activityTypeId: 2 },
      { name: 'Open excavation', activityTypeId: 3 },
      { name: 'Overhead power lines', activityTypeId: 3 },
      { name: 'Silica dust', categories: '3' },
    ],
    actionControls: [
      { name: 'Edge protection in place', activityTypeId: 1 },
      { name: 'Spotter for reversing plant', activityTypeId: 2 },
      { name: 'Trench shield', activityTypeId: 3 },
      { name: 'Water suppression', categories: '3' },
    ],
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
      {
        name: 'Leading a site',
        userGroup: 'Site managers',
        holds: [
          { name: 'Site safety plan' },
          { name: 'Emergency response plan' },
          { name: 'Working at height: the basics' },
        ],
      },
    ],
    more: [
      {
        name: 'Plant and lifting',
        holds: [
          { name: 'Hand signals for crane work', categories: '4', file: 'image/svg+xml' },
          {
            name: 'Slinging a load',
            categories: '4',
            file: 'video/mp4',
            description: 'Four ways, and when to use which',
          },
          { name: 'Excavator pre-start, step by step', categories: '0' },
        ],
      },
      {
        name: 'Load charts',
        isWithin: true,
        holds: [
          { name: 'Crane 2, 40 t', categories: '1', file: 'image/svg+xml' },
          { name: 'Telehandler, 4 t', categories: '1', approvalStatus: 'In Progress' },
        ],
      },
      {
        name: 'Who to call',
        holds: [
          {
            name: 'Weather warnings',
            url: 'https://weather.example/warnings',
            description: 'Wind over 40 km/h stops the cranes',
          },
          { name: 'Underground services, before you dig', url: 'https://beforeudig.example' },
          { name: 'Old intranet page', url: 'intranet/safety' },
          { name: 'Radio channels', file: 'none', description: 'Site 4, cranes 7, emergency 1' },
        ],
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
    activities: ['Cooking', 'Cleaning'],
    hazards: [
      { name: 'Hot oil', activityTypeId: 1 },
      { name: 'Wet floor', activityTypeId: 2 },
      { name: 'Undercooked poultry', activityTypeId: 1 },
    ],
    actionControls: [
      { name: 'Core temperature checked', activityTypeId: 1 },
      { name: 'Floor signs out', activityTypeId: 2 },
      { name: 'Separate boards and knives', activityTypeId: 1 },
    ],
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
      {
        name: 'Running a shift',
        userGroup: 'Managers',
        holds: [{ name: 'Cleaning schedule' }, { name: 'Recall procedure' }, { name: 'Cooking and cooling' }],
      },
    ],
    more: [
      {
        name: 'Recipes',
        holds: [
          { name: 'Béarnaise sauce, held warm', categories: '0' },
          { name: 'Plating the chowder', categories: '4', file: 'image/svg+xml' },
          { name: 'Filleting a salmon', categories: '4', file: 'video/mp4' },
        ],
      },
      {
        name: 'Spring menu',
        isWithin: true,
        holds: [{ name: 'Asparagus with egg', categories: '0', approvalStatus: 'In Progress' }],
      },
      {
        name: 'Who to call',
        holds: [
          { name: 'Product recalls', url: 'https://recalls.example/food', description: 'Look here every Monday' },
          { name: 'Old intranet page', url: 'intranet/kitchen' },
          { name: 'Refrigeration, day and night', file: 'none', description: '+64 9 555 0119' },
        ],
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

export const activityTypes = (edition: DemoOrganisation['edition']): ActivityType[] =>
  libraries[edition].activities.map((name, index) => ({
    activityTypeId: index + 1,
    name,
    description: `Everything that belongs to ${name.toLowerCase()}.`,
  }));
