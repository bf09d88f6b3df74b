import type { BusinessVerticalId } from '@/apps/korvel/services/editions/businessVerticals';
import type { LearnModule } from '@/apps/korvel/services/learning/tutorials';

/** By trade: what only it has. They follow the first module. */
export const VERTICAL_LEARN_MODULES: Partial<Record<BusinessVerticalId, readonly LearnModule[]>> = {};
