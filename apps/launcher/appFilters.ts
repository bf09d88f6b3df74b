/*
 * Narrows the app list by one chosen filter and a typed search, both of which an app must pass.
 * The filters are plain data, so a screen can draw them and hand back only the key.
 */
import { apps, type LauncherApp } from './apps';

export interface AppFilter {
  key: string;
  label: string;
  match(app: LauncherApp): boolean;
}

const ofCategory = (key: string, label: string): AppFilter => ({
  key,
  label,
  // The key is compared with the app's category, while the label is free to differ: "healthcare"
  // is shown as "Clinic".
  match: ({ category }) => category === key,
});

const all: AppFilter = { key: 'all', label: 'All', match: () => true };

export const APP_FILTERS: readonly AppFilter[] = [
  all,
  { key: 'available', label: 'Available', match: ({ status }) => status === 'available' },
  ofCategory('retail', 'Retail'),
  ofCategory('food', 'Food'),
  ofCategory('hardware', 'Hardware'),
  ofCategory('fitness', 'Fitness'),
  ofCategory('healthcare', 'Clinic'),
  ofCategory('services', 'Laundry'),
  ofCategory('duvozoz', 'Duvozoz'),
  ofCategory('legal', 'Legal'),
];

export function findApps(search: string, filterKey: string): LauncherApp[] {
  // An unknown key falls back to showing everything instead of failing.
  const { match } = APP_FILTERS.find(({ key }) => key === filterKey) ?? all;
  // A blank search becomes empty text, which every string includes, so only the filter counts
  // then.
  const query = search.trim().toLowerCase();
  return apps.filter(
    (app) =>
      match(app) &&
      [app.name, app.description, app.category].some((text) => text.toLowerCase().includes(query)),
  );
}
