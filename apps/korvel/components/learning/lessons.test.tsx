/*
 * Checks the lessons against the rest of the app: route files, role rights, translations, drawings
 * and the names of controls in the source. General and trade modules are flattened into one list
 * of lessons, which the tests on pages, language and drawings share. Two tests read the disk, so
 * they depend on the folder layout, and the last one renders the drawings.
 */
import { existsSync, readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { render } from '@testing-library/react-native';
import { Animated } from 'react-native';
import { KORVEL_ROLES, type KorvelRole } from '@/apps/korvel/offline/session/roles';
import { HELP_TOPIC_GROUPS } from '@/apps/korvel/services/learning/helpTopics';
import { learnModules } from '@/apps/korvel/services/learning/learnModules';
import { VERTICAL_LEARN_MODULES } from '@/apps/korvel/services/learning/lessons/trades';
import { ROLE_RECOMMENDED } from '@/apps/korvel/services/learning/recommended';
import { isRouteAllowedForPermissions } from '@/apps/korvel/services/navigation/routeRights';
import { getKorvelPermissions } from '@/apps/korvel/services/session/rights/permissionTable';
import { cleanKorvelRoute } from '@/apps/korvel/services/shell/cleanKorvelRoute';
import { filledTextOf } from '@/platform/values/filledText';
import { filipinoByEnglish } from '@/ui/language/korvelTranslations';
import { SlideVisual, visualKeys } from './visuals/SlideVisual';

/**
 * Four levels up from this folder, where `apps` and `ui` stand side by side.
 */
const root = join(__dirname, '../../../..');

const ofTrades = Object.values(VERTICAL_LEARN_MODULES).flat();
const modules = [...learnModules, ...ofTrades];
/**
 * Each lesson keeps its module beside it, because the route and the label belong to the module.
 */
const lessons = modules.flatMap((module) => module.tutorials.map((tutorial) => ({ module, tutorial })));

/** A device that only looks on has no lessons. */
const learners = KORVEL_ROLES.filter((role) => role !== 'owner_monitor');

test('each lesson is about a page that exists and that its readers may open', () => {
  const mayOpen = (role: KorvelRole, route: string) =>
    isRouteAllowedForPermissions(cleanKorvelRoute(route), getKorvelPermissions(role));
  // A lesson of a trade's own is shown to all of its people, whoever does the work.
  const isFor = (role: KorvelRole, { module, tutorial: { id, roles } }: (typeof lessons)[number]) =>
    ofTrades.includes(module)
      ? role === 'owner'
      : roles.includes(role) || roles.includes('all') || ROLE_RECOMMENDED[role]?.includes(id);
  // Gathers two kinds of complaint: a module route with no screen file, and a route that a
  // reader's role may not open. The route is cleaned first in both checks, so that it can serve as
  // a file name and be matched against the rights.
  const locked = lessons.flatMap((lesson) => {
    const { id } = lesson.tutorial;
    const { route } = lesson.module;
    return [
      ...(existsSync(join(root, 'apps/korvel/routes', `${cleanKorvelRoute(route)}.tsx`))
        ? []
        : [`${id}: ${route}`]),
      ...learners
        .filter((role) => isFor(role, lesson))
        .filter((role) => !mayOpen(role, route))
        .map((role) => `${id}: ${route} is closed to ${role}`),
    ];
  });
  expect(locked).toEqual([]);
});

test('what is recommended, and what a topic lists, is there once', () => {
  const ids = learnModules.flatMap(({ tutorials }) => tutorials.map(({ id }) => id));
  // Keeps each id that already stood earlier in the list, so a failure shows the repeated ones.
  expect(ids.filter((id, index) => ids.indexOf(id) !== index)).toEqual([]);
  expect(Object.values(ROLE_RECOMMENDED).flatMap((list) => list?.filter((id) => !ids.includes(id)))).toEqual(
    [],
  );
  // Compares sorted lists with duplicates kept, so each module has to stand under exactly one
  // topic.
  expect(HELP_TOPIC_GROUPS.flatMap(({ moduleIds }) => moduleIds).sort()).toEqual(
    learnModules.map(({ id }) => id).sort(),
  );
});

test('lessons read in Filipino, and each slide has its drawing', () => {
  // `steps` may be absent, and such a lesson adds only its label, title and slides.
  const texts = lessons.flatMap(({ module, tutorial: { title, slides, steps = [] } }) => [
    module.label,
    title,
    ...slides.flatMap((slide) => [slide.title, slide.body]),
    ...steps.flatMap(({ name, text }) => [name, text]),
  ]);
  const phrases = filipinoByEnglish();
  expect(texts.filter((text) => !phrases.has(text) && !filledTextOf(text)?.filipino)).toEqual([]);
  // Checked apart from the rendering test, which goes through the known drawings and would not
  // notice a slide that asks for an unknown one.
  const keys = lessons.flatMap(({ tutorial }) => tutorial.slides.map(({ visual }) => visual));
  expect(keys.filter((key) => !visualKeys.has(key))).toEqual([]);
});

test('a lesson names controls as they are called today', () => {
  // Joins the app's sources into one text to search. Lessons, phrase lists and tests are left out,
  // because a name found there would not prove that a control bears it. Runs of whitespace become
  // one space, so JSX text on a line of its own reads `> Save <`.
  const all = ['apps/korvel', 'ui']
    .flatMap((room) =>
      readdirSync(join(root, room), { recursive: true, encoding: 'utf8' })
        .filter((file) => /\.tsx?$/.test(file) && !/learning|phrases|\.test\./.test(file))
        .map((file) => readFileSync(join(root, room, file), 'utf8')),
    )
    .join('\n')
    .replace(/\s+/g, ' ');
  // Accepts a name as a whole string in either kind of quotes, or as the whole text between two
  // tags. "Save" is not found in "Save all".
  const isDrawn = (name: string) =>
    [`'${name}'`, `"${name}"`, `> ${name} <`, `>${name}<`].some((form) => all.includes(form));

  // Each entry is read as a file, so a subfolder here would make the test throw.
  const folder = join(root, 'apps/korvel/services/learning/lessons');
  // Takes names in square brackets that begin with a capital or a plus: `[Save]` gives "Save",
  // while `[index]` is passed over.
  const named = readdirSync(folder).flatMap((file) => [
    ...readFileSync(join(folder, file), 'utf8').matchAll(/\[([A-Z+][^\]'\n]*)\]/g),
  ]);
  const phrases = filipinoByEnglish();
  const names = new Set(named.map(([, name = '']) => name));
  // A name has to be both translated and present in the sources. Failing either one lists it.
  expect([...names].filter((name) => !phrases.has(name) || !isDrawn(name))).toEqual([]);
});

test('each drawing is drawn, high and low', () => {
  const pulse = new Animated.Value(0);
  // The unknown key makes sure that a drawing of the right size appears for it too. Each key is
  // drawn four times: two heights, with and without the intro.
  const drawings = [...visualKeys, 'something else'].flatMap((visualKey) =>
    [92, 280].flatMap((height) => [true, false].map((intro) => ({ visualKey, height, intro }))),
  );
  for (const drawing of drawings) {
    // Renamed because `root` already holds the path of the repository.
    const { root: drawn, unmount } = render(<SlideVisual {...drawing} pulse={pulse} width={296} />);
    expect(drawn).toHaveStyle({ width: 296, height: drawing.height });
    // Unmounted within the loop, so that drawings don't pile up over the whole run.
    unmount();
  }
});
