import type { PermissionKey } from '@/apps/korvel/offline/session/permissionKeys';
import type { WorkspaceVisibilityDomain } from '@/apps/korvel/offline/workspace/visibilityDomains';
import type { MenuIconName } from './navEntry';
import type { PagePicture } from './routeVisuals';

export interface Page {
  route: `/korvel/${string}`;
  title: string;
  /** Any one of these rights opens it. */
  opens: readonly PermissionKey[];
  /** For a link that opens it on an empty form, this right too. */
  adds?: PermissionKey;
  /** What the owner switches on so that one branch sees it of another. */
  shares?: WorkspaceVisibilityDomain;
  /** Its illustration, which gives the page its colours as well. */
  picture: PagePicture;
  /** What is said while it opens. */
  opening?: string;
  /** Its link in the menu, below that of another page. Without it, the menus name the page themselves, or other pages lead there. */
  menu?: { icon: MenuIconName; below: string };
}

const pages = new Map<string, Page>();

/**
 * Declares a page, once: who may open it, its place in the menu, its colours and its words follow from here. In a file of
 * `services` called `…Page.ts` it is found by itself.
 */
export function page(declared: Page): Page {
  pages.set(declared.route, declared);
  return declared;
}

export const declaredPages = (): readonly Page[] => [...pages.values()];
export const declaredPage = (route: string): Page | undefined => pages.get(route);
