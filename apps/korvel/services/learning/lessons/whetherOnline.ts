import { stepsOn } from '@/apps/korvel/services/learning/lesson';
import type { GuidedStep } from '@/apps/korvel/services/learning/tutorials';

const home = stepsOn('/korvel/dashboard');

/** Shows where Home says whether the cloud is within reach. */
export const whetherOnline = (...text: readonly [english: string, filipino: string]): GuidedStep =>
  home.show('home:online', ['Is it online?', 'Online ba?'], ...text);
