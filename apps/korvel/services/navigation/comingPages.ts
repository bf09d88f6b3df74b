import { cleanKorvelRoute } from '@/apps/korvel/services/shell/cleanKorvelRoute';

/** Pages that only say that they come later, and name no way to do the same elsewhere. */
const COMING = new Set<string>();

/** Neither Home nor the menu leads there. */
export const isComing = (route: string): boolean => COMING.has(cleanKorvelRoute(route));
