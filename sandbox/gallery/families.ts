import type { Routes } from '@angular/router';

/** The pages of the gallery: one for each family of pieces, which shows every piece of it in all its states. */
export const families = [
  { path: 'gallery/inputs', title: 'Inputs', loadComponent: () => import('./inputs') },
  { path: 'gallery/panels', title: 'Menus and panels', loadComponent: () => import('./panels') },
  { path: 'gallery/lists', title: 'Lists', loadComponent: () => import('./lists') },
  { path: 'gallery/pipes', title: 'Pipes', loadComponent: () => import('./pipes') },
  { path: 'gallery/pictures', title: 'Pictures', loadComponent: () => import('./pictures') },
  { path: 'gallery/signing', title: 'Signing', loadComponent: () => import('./signing') },
  { path: 'gallery/editors', title: 'Answer editors', loadComponent: () => import('./editors') },
  { path: 'gallery/inviting', title: 'Inviting', loadComponent: () => import('./inviting') },
  { path: 'gallery/charts', title: 'Charts', loadComponent: () => import('./charts') },
] satisfies Routes;
