import type { DashboardButton } from '@/apps/korvel/services/dashboard/menuTiles';
import type { Edition } from '@/apps/korvel/services/editions/edition';
import { cleanKorvelRoute } from '@/apps/korvel/services/shell/cleanKorvelRoute';
import { inBoth } from '@/platform/values/inBoth';
import { firstSaleSteps } from './firstSale';
import { FIRST_SALE, savedWalkthroughs, TOUR } from './learningStores';
import { purposeOf } from './pagePurposes';
import { stepsIn } from './tutorials';
import { ANY_OTHER_PAGE, type WalkthroughStep } from './walkthroughStep';

const HOME = '/korvel/dashboard';

interface Walkthrough {
  id: string;
  tiles: readonly DashboardButton[];
  vertical: Edition;
  /** The learner's rights. */
  permissions: readonly string[];
  isAtHome: boolean;
  /** The page on which the learner's day begins. */
  landingRoute: string;
}

const lookAround = {
  route: ANY_OTHER_PAGE,
  target: 'shell:back',
  showsPage: true,
  text: inBoth(
    'Have a look at the page. Then go back to Home for the next one.',
    'Tingnan muna ang page. Tapos bumalik sa Home para sa susunod.',
  ),
  todo: inBoth('Tap the arrow', 'Pindutin ang arrow'),
} as const;

const lookAndOpenMenu = {
  route: ANY_OTHER_PAGE,
  target: 'shell:menu',
  showsPage: true,
  control: 'menu',
  leadsTo: HOME,
  text: inBoth('Have a look at the page. Home is in the menu.', 'Tingnan muna ang page. Nasa menu ang Home.'),
  todo: inBoth('Tap the three lines', 'Pindutin ang tatlong guhit'),
} as const;

const goHomeByMenu = {
  route: ANY_OTHER_PAGE,
  target: HOME,
  control: 'menu',
  leadsTo: HOME,
  text: inBoth('This leads to all the others.', 'Dito papunta sa lahat ng iba.'),
  todo: inBoth('Tap Home', 'Pindutin ang Home'),
} as const;

/** The steps of the tour: each page that Home leads to, first its picture, then the page itself, and back. */
async function tourSteps({ tiles, isAtHome, landingRoute }: Walkthrough): Promise<WalkthroughStep[]> {
  const { seen } = (await savedWalkthroughs.load()).tour;
  const steps = tiles.flatMap(({ route, label }, index): WalkthroughStep[] => {
    if (seen.includes(route)) return [];
    const place = { at: index + 1, of: tiles.length };
    const remember = () =>
      void savedWalkthroughs
        .update((now) => ({ ...now, tour: { ...now.tour, seen: [...now.tour.seen, route] } }))
        .catch(() => undefined);
    return [
      {
        route: HOME,
        target: route,
        control: 'tile',
        name: label,
        text: purposeOf(route) ?? lookAround.text,
        place,
        onUse: remember,
      },
      // On the page where somebody's day begins, no arrow leads back.
      ...(cleanKorvelRoute(route) === landingRoute
        ? [
            { ...lookAndOpenMenu, name: label, place },
            { ...goHomeByMenu, name: label, place },
          ]
        : [{ ...lookAround, name: label, place }]),
    ];
  });
  const [first] = steps;
  // The app was closed on the page before.
  return isAtHome || !first ? steps : [{ ...lookAround, name: first.name, place: first.place }, ...steps];
}

/** The code of all lessons comes with the first that is needed. */
async function tutorialSteps({
  id,
  vertical,
  permissions,
}: Walkthrough): Promise<readonly WalkthroughStep[]> {
  const { getVerticalLearnModules } = await import('./verticalCatalogue');
  for (const module of getVerticalLearnModules(vertical.id)) {
    const tutorial = module.tutorials.find((each) => each.id === id);
    if (tutorial) return stepsIn(tutorial, vertical, (right) => permissions.includes(right));
  }
  return [];
}

export async function walkthroughSteps(walkthrough: Walkthrough): Promise<readonly WalkthroughStep[]> {
  if (walkthrough.id === TOUR) return tourSteps(walkthrough);
  if (walkthrough.id === FIRST_SALE) return firstSaleSteps(walkthrough.vertical);
  return tutorialSteps(walkthrough);
}
