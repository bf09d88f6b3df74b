import { existsSync, readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { PERMISSION_KEYS } from '@/apps/korvel/offline/session/permissionKeys';
import { getMenuTiles, hasScreen } from '@/apps/korvel/services/dashboard/menuTiles';
import { BUSINESS_VERTICALS } from '@/apps/korvel/services/editions/businessVerticals';
import { cleanKorvelRoute } from '@/apps/korvel/services/shell/cleanKorvelRoute';
import { firstSaleSteps } from './firstSale';
import { TOUR } from './learningStores';
import { purposeOf } from './pagePurposes';
import { stepAhead, stepBehind, stepToShow } from './stepToShow';
import { getVerticalLearnModules } from './verticalCatalogue';
import { ANY_OTHER_PAGE } from './walkthroughStep';
import { walkthroughSteps } from './walkthroughSteps';

const root = join(__dirname, '../../../..');

/** Whether screens still call a control so: by its whole id, by its own name, or by an id that is put together. */
function controlsInSource(): (target: string) => boolean {
  const source = ['apps/korvel/components', 'apps/korvel/screens', 'apps/korvel/offline', 'ui']
    .flatMap((room) =>
      readdirSync(join(root, room), { recursive: true, encoding: 'utf8' })
        .filter((file) => /\.tsx?$/.test(file) && !/learning|phrases|gallery|\.test\./.test(file))
        .map((file) => readFileSync(join(root, room, file), 'utf8')),
    )
    .join('\n')
    .replace(/\s+/g, ' ');
  const isWritten = (text: string) =>
    [`'${text}'`, `"${text}"`, `>${text}<`, `> ${text} <`].some((form) => source.includes(form));
  return (target) => {
    const kind = target.indexOf(':') + 1;
    if (isWritten(target) || isWritten(target.slice(kind))) return true;
    const ends = Array.from(target.slice(kind + 1), (_, end) => kind + 1 + end);
    return ends.some((end) => source.includes(`\`${target.slice(0, end)}\${`));
  };
}

const editions = BUSINESS_VERTICALS.filter(({ id }) => id !== 'lawfirm');

test('each step of each walkthrough has its page and its control', async () => {
  const hasControl = controlsInSource();
  const steps = editions.flatMap((edition) => [
    ...firstSaleSteps(edition),
    ...getVerticalLearnModules(edition.id).flatMap(({ tutorials }) =>
      tutorials.flatMap((tutorial) => tutorial.steps ?? []),
    ),
  ]);
  const hasPage = (route: string) => {
    const page = cleanKorvelRoute(route);
    return existsSync(join(root, `apps/korvel/routes${page}.tsx`));
  };
  const broken = steps.flatMap(({ route, target }) => [
    ...(hasPage(route) ? [] : [`no page: ${route}`]),
    // A tile of Home goes by its route.
    ...(target.startsWith('/korvel/') || hasControl(target) ? [] : [`no control: ${route} ${target}`]),
  ]);
  expect([...new Set(broken)]).toEqual([]);
});

test('the tour explains every page that Home leads to, in each trade', async () => {
  for (const vertical of editions) {
    const tiles = getMenuTiles(vertical, PERMISSION_KEYS).filter(hasScreen);
    expect(tiles.filter(({ route }) => !purposeOf(route))).toEqual([]);
    const steps = await walkthroughSteps({
      id: TOUR,
      tiles,
      vertical,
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
