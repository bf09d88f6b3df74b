import { readFileSync, statSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { PERMISSION_KEYS } from '@/apps/korvel/offline/session/permissionKeys';
import { getMenuTiles, hasScreen } from '@/apps/korvel/services/dashboard/menuTiles';
import { BUSINESS_VERTICALS } from '@/apps/korvel/services/editions/businessVerticals';
import { cleanKorvelRoute } from '@/apps/korvel/services/shell/cleanKorvelRoute';
import { TOUR } from './learningStores';
import { purposeOf } from './pagePurposes';
import { stepAhead, stepBehind, stepToShow } from './stepToShow';
import { stepsIn } from './tutorials';
import { getVerticalLearnModules } from './verticalCatalogue';
import { ANY_OTHER_PAGE } from './walkthroughStep';
import { walkthroughSteps } from './walkthroughSteps';

const root = join(__dirname, '../../../..');

const fileOf = (route: string) => join(root, `apps/korvel/routes${cleanKorvelRoute(route)}.tsx`);

const isFile = (path: string) => statSync(path, { throwIfNoEntry: false })?.isFile() === true;

const sources = new Map<string, { text: string; imports: readonly string[] }>();

function read(file: string) {
  const known = sources.get(file);
  if (known) return known;
  const text = readFileSync(file, 'utf8').replace(/\s+/g, ' ');
  const imports = [...text.matchAll(/(?:from |import\(|require\()'([@.][^']*)'/g)].flatMap(
    ([, path = '']) => {
      const base = path.startsWith('@/') ? join(root, path.slice(2)) : join(dirname(file), path);
      return [`${base}.tsx`, `${base}.ts`].find(isFile) ?? [];
    },
  );
  const source = { text, imports };
  sources.set(file, source);
  return source;
}

/** The goods and people of the practice shop. */
const samples = ['practiceTrade', 'fillPracticeShop'].map((name) =>
  join(__dirname, `../practice/${name}.ts`),
);

/** All that a page is drawn by. The lessons themselves call their controls as they like. */
function sourceOf(route: string): string {
  const files = new Set([fileOf(route), ...samples]);
  for (const file of files)
    for (const each of read(file).imports) if (!/learning/.test(each)) files.add(each);
  return [...files].map((file) => read(file).text).join('\n');
}

/** Whether the page still calls a control so: by its whole id, by its own name, or by an id that is put together. */
function hasControl(source: string, target: string): boolean {
  const isWritten = (text: string) =>
    [`'${text}'`, `"${text}"`, `>${text}<`, `> ${text} <`].some((form) => source.includes(form));
  const kind = target.indexOf(':') + 1;
  if (isWritten(target) || isWritten(target.slice(kind))) return true;
  const ends = Array.from(target.slice(kind + 1), (_, end) => kind + 1 + end);
  return ends.some((end) => source.includes(`\`${target.slice(0, end)}\${`));
}

const editions = BUSINESS_VERTICALS.filter(({ id }) => id !== 'lawfirm');

test('each step of each lesson names what its own page has', () => {
  const steps = editions.flatMap((edition) =>
    getVerticalLearnModules(edition.id).flatMap(({ tutorials }) =>
      tutorials.flatMap((tutorial) => stepsIn(tutorial, edition)),
    ),
  );
  const named = new Map<string, Set<string>>();
  for (const { route, target } of steps) {
    const page = cleanKorvelRoute(route);
    named.set(page, (named.get(page) ?? new Set()).add(target));
  }
  const broken = [...named].flatMap(([page, targets]) => {
    if (!isFile(fileOf(page))) return `no page: ${page}`;
    const source = sourceOf(page);
    return [...targets].flatMap((target) =>
      // A tile of Home goes by its route.
      target.startsWith('/korvel/') || hasControl(source, target) ? [] : `${page} has no ${target}`,
    );
  });
  expect(broken).toEqual([]);
});

test('the tour explains every page that Home leads to, in each trade', async () => {
  for (const vertical of editions) {
    const tiles = getMenuTiles(vertical, PERMISSION_KEYS).filter(hasScreen);
    expect(tiles.filter(({ route }) => !purposeOf(route))).toEqual([]);
    const steps = await walkthroughSteps({
      id: TOUR,
      tiles,
      vertical,
      permissions: PERMISSION_KEYS,
      isAtHome: true,
      landingRoute: '/korvel/pos',
    });
    expect(steps.filter(({ route }) => route !== ANY_OTHER_PAGE).map(({ target }) => target)).toEqual(
      tiles.map(({ route }) => route),
    );
  }
});

/** Controls in their order: "x" can be pressed, "o" is an empty field, "f" a filled one, "-" is not there. */
const find = (controls: string) => (step: number) =>
  ({ x: {}, o: { isDone: false }, f: { isDone: true } })[controls[step] ?? ''];

test.each([
  ['what comes next is there', 'xxx', 1, 1],
  ['a filled field is passed over', 'xffx', 1, 3],
  ['a field that was emptied again comes back', 'xofx', 3, 1],
  ['a form is still opening', 'x---', 1, undefined],
  ['only the last control is left, and filled', 'xf', 1, 1],
])('%s', (_, controls, at, shown) => {
  expect(stepToShow(controls.length, at, find(controls))).toBe(shown);
});

test('a control that does not come is skipped, or led back to', () => {
  expect(stepAhead(4, 1, find('x--x'))).toBe(3);
  expect(stepAhead(4, 1, find('x-f-'))).toBeUndefined();
  // After a reload the form is closed.
  expect(stepBehind(3, find('xx--'))).toBe(1);
});
