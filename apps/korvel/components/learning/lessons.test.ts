/*
 * Checks the lesson catalogue as data, without drawing anything. The tests gather whatever breaks
 * a rule and expect an empty list, so a failure names the culprits. Rights and translations are
 * checked through each business edition, because modules and steps are looked up per edition.
 */
import { KORVEL_ROLES } from '@/apps/korvel/offline/session/roles';
import { BUSINESS_VERTICALS } from '@/apps/korvel/services/editions/businessVerticals';
import { HELP_TOPIC_GROUPS } from '@/apps/korvel/services/learning/helpTopics';
import { learnModules } from '@/apps/korvel/services/learning/learnModules';
import { VERTICAL_LEARN_MODULES } from '@/apps/korvel/services/learning/lessons/trades';
import { ROLE_RECOMMENDED } from '@/apps/korvel/services/learning/recommended';
import { stepsIn } from '@/apps/korvel/services/learning/tutorials';
import { getVerticalLearnModules } from '@/apps/korvel/services/learning/verticalCatalogue';
import { isRouteAllowedForPermissions } from '@/apps/korvel/services/navigation/routeRights';
import { getKorvelPermissions } from '@/apps/korvel/services/session/rights/permissionTable';
import { cleanKorvelRoute } from '@/apps/korvel/services/shell/cleanKorvelRoute';
import { filledTextOf } from '@/platform/values/filledText';
import { filipinoByEnglish } from '@/ui/language/korvelTranslations';

/**
 * `includes` compares by identity below, so a module counts as a trade's own only if the edition's
 * list holds this very object.
 */
const ofTrades = Object.values(VERTICAL_LEARN_MODULES).flat();

/** A device that only looks on has no lessons. */
const learners = KORVEL_ROLES.filter((role) => role !== 'owner_monitor');

test('whoever a lesson is for may open each page of it', () => {
  const locked = BUSINESS_VERTICALS.flatMap((edition) =>
    getVerticalLearnModules(edition.id).flatMap((module) =>
      module.tutorials.flatMap((tutorial) => {
        const { id, roles } = tutorial;
        // A lesson of a trade's own is shown to all of its people, whoever does the work.
        const readers = ofTrades.includes(module)
          ? (['owner'] as const)
          : learners.filter(
              (role) => roles.includes(role) || roles.includes('all') || ROLE_RECOMMENDED[role]?.includes(id),
            );
        // Several steps may share a page. The set has it checked once per reader.
        const pages = new Set(stepsIn(tutorial, edition).map(({ route }) => cleanKorvelRoute(route)));
        return readers.flatMap((role) =>
          [...pages]
            .filter((page) => !isRouteAllowedForPermissions(page, getKorvelPermissions(role)))
            .map((page) => `${id}: ${page} is closed to ${role}`),
        );
      }),
    ),
  );
  // One lesson can turn up in several editions, so the same complaint is listed once.
  expect([...new Set(locked)]).toEqual([]);
});

test('what is recommended, and what a topic lists, is there once', () => {
  const ids = learnModules.flatMap(({ tutorials }) => tutorials.map(({ id }) => id));
  // `indexOf` finds the first place of an id, so in a, b, a the second a is reported.
  expect(ids.filter((id, index) => ids.indexOf(id) !== index)).toEqual([]);
  // Recommendations must name lessons of the general catalogue. An id found only in a trade's
  // modules fails.
  expect(Object.values(ROLE_RECOMMENDED).flatMap((list) => list?.filter((id) => !ids.includes(id)))).toEqual(
    [],
  );
  // Sorted but not stripped of duplicates: a module listed under two topics, or under none, makes
  // the two lists differ.
  expect(HELP_TOPIC_GROUPS.flatMap(({ moduleIds }) => moduleIds).sort()).toEqual(
    learnModules.map(({ id }) => id).sort(),
  );
});

test('lessons read in Filipino', () => {
  const texts = BUSINESS_VERTICALS.flatMap((edition) =>
    getVerticalLearnModules(edition.id).flatMap(({ label, tutorials }) => [
      label,
      ...tutorials.flatMap((tutorial) => [
        tutorial.title,
        ...stepsIn(tutorial, edition).flatMap(({ name, text, todo }) => [name, text, todo ?? name]),
      ]),
    ]),
  );
  const phrases = filipinoByEnglish();
  // A text passes if it is a known phrase, or a filled text that carries its Filipino form.
  expect([...new Set(texts)].filter((text) => !phrases.has(text) && !filledTextOf(text)?.filipino)).toEqual(
    [],
  );
});
