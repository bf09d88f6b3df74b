import type { BusinessVerticalId } from '@/apps/korvel/offline/workspace/types';
import { editionOf } from '@/apps/korvel/services/editions/businessVerticals';
import { pageName } from '@/apps/korvel/services/navigation/pageNames';
import { learnModules } from './learnModules';
import { VERTICAL_LEARN_MODULES } from './lessons/trades';
import type { LearnModule } from './tutorials';

/** Pages that a trade has not, or teaches as its own. */
const DROPPED: Partial<Record<BusinessVerticalId, readonly string[]>> = {
  clinic: ['purchase-orders', 'customers'],
  fitness: ['purchase-orders'],
};

/** The lessons that are called as the trade calls their pages. */
const CALLED_AS_PAGE: Readonly<Partial<Record<string, string>>> = {
  pos: '/korvel/pos',
  inventory: '/korvel/inventory',
  customers: '/korvel/customers',
};

/** The lessons of one trade: selling, what only it has, then all else. */
export function getVerticalLearnModules(vertical: BusinessVerticalId): readonly LearnModule[] {
  const edition = editionOf(vertical);
  const [first, ...others] = learnModules
    .filter(({ id }) => !DROPPED[vertical]?.includes(id))
    .map((module) => {
      const page = CALLED_AS_PAGE[module.id];
      return page ? { ...module, label: pageName(page, edition) } : module;
    });
  return [...(first ? [first] : []), ...(VERTICAL_LEARN_MODULES[vertical] ?? []), ...others];
}
