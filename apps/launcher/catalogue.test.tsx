/*
 * Walks through the catalogue's routes with a router in memory, then checks search and links as
 * plain functions. The cases run on the real app list, so adding an app or rewording a description
 * can change the expected counts and slugs.
 */
import { act, fireEvent, screen } from '@testing-library/react-native';
import { renderRouter } from 'expo-router/testing-library';
import AppDetailsRoute from '@/apps/korvel/routes/apps/[slug]';
import AppsRoute from '@/apps/korvel/routes/apps/index';
import { testLinks } from '@/platform/testing/links';
import { findApps } from './appFilters';
import { allLinksOf } from './appLinks';
import { apps } from './apps';

/**
 * The keys stand for route files, so "[slug]" must keep its brackets for the details page to
 * receive the slug.
 */
const open = (initialUrl: string) =>
  renderRouter({ 'apps/index': AppsRoute, 'apps/[slug]': AppDetailsRoute }, { initialUrl });

test.each(apps.filter(({ featured }) => !featured).map(({ name }) => name))(
  'the card of %s leads to its page',
  async (name) => {
    open('/apps');
    await act(async () => fireEvent.press(screen.getByLabelText(`${name} — available`)));
    expect(screen.getByRole('heading', { name })).toBeTruthy();
    expect(screen.getByText('Platforms')).toBeTruthy();
  },
);

test('an app that nobody made has no page', () => {
  open('/apps/nothing');
  expect(screen.getByText('This page does not exist')).toBeTruthy();
});

test('an edition with a home of its own opens there', async () => {
  const firm = apps.find(({ slug }) => slug === 'tovani');
  if (!firm) throw new Error('The law firms have an edition.');
  // Changes the shared entry that the routes read too, so it has to happen before the page is
  // rendered.
  jest.replaceProperty(firm.links, 'details', 'https://law.example/tovani/onboarding/');
  open('/apps');
  await act(async () => fireEvent.press(screen.getByLabelText('Tovani — available')));
  expect(testLinks.opened()).toEqual(['https://law.example/tovani/onboarding/']);
});

// 11 is the whole list, reached by a blank search and by an unknown filter. "food" matches by
// category alone and "salon" by description alone.
test.each([
  ['  ', 'all', 11],
  ['KORVEL', 'all', ['korvel']],
  ['food', 'all', ['pondro', 'quimba']],
  ['salon', 'all', ['brelis']],
  ['', 'services', ['zandoro-morvane', 'nubra']],
  ['korvel', 'food', []],
  ['', 'unknown', 11],
])('searching "%s" among "%s"', (search, filter, expected) => {
  const found = findApps(search, filter).map(({ slug }) => slug);
  expect(typeof expected === 'number' ? found.length : found).toEqual(expected);
});

test('only what exists is offered', () => {
  const [app] = apps;
  if (!app) throw new Error('There are apps.');
  // The windows address selects the desktop table, whose order puts the PWA first although apk is
  // written first here. The null mac and the missing MSI and portable links drop out.
  const links = { apk: 'https://a', web: 'https://w', windows: 'https://x', mac: null, details: '/apps' };
  expect(allLinksOf({ ...app, links }).map(({ label }) => label)).toEqual([
    'Open PWA',
    'Android APK',
    'Windows EXE',
  ]);
});
