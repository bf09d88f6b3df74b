import type { PermissionKey } from '@/apps/korvel/offline/session/permissionKeys';
import type { KorvelRole } from '@/apps/korvel/offline/session/roles';
import type { WorkspaceVisibilityDomain } from '@/apps/korvel/offline/workspace/visibilityDomains';
import type { MenuPicture } from './menuPictures';
import type { MenuIconName } from './navEntry';

export interface Page {
  route: `/${string}`;
  /** The former address of the page, which leads here. */
  formerly?: `/${string}`;
  title: string;
  /** Any one of these rights opens it. */
  opens: readonly PermissionKey[];
  /** In trades that quote on paper, any of these as well: elsewhere it holds nothing for whoever has them alone. */
  opensOnPaper?: readonly PermissionKey[];
  /** For a link that opens it on an empty form, this right too. */
  adds?: PermissionKey;
  /** The switch by which the owner lets one branch see it of another. */
  shares?: WorkspaceVisibilityDomain;
  /** The page's illustration, which gives it its colours as well. */
  picture?: MenuPicture;
  /** The page's colour while it opens, in place of the picture's. */
  accent?: string;
  /** A room of the trade's own: its header wears the colours of the home page. */
  isOfTrade?: true;
  /** A tab of another page, or a room beside it: its header wears the colours of that one. */
  tabOf?: `/${string}`;
  /** The words that are shown while it opens. */
  opening?: string;
  /**
   * The page's link in the menu, and below which other page that stands. Without a place, menus name the page
   * themselves.
   */
  menu?: { icon: MenuIconName; below?: string };
  /** Who gets here from other pages, though their menu may lack it. */
  linkedFor?: readonly KorvelRole[];
  /** Withdrawn from a device that may not sell. */
  sells?: true;
}

const pages = new Map<string, Page>();

/**
 * Declares a page, once: who may open it, its place in the menu, its colours and its words follow from here. In a file
 * `services/<domain>/…Page.ts`, or `…Pages.ts`, it is found by itself.
 */
export function page(declared: Page): Page {
  pages.set(declared.route, declared);
  if (declared.formerly) pages.set(declared.formerly, declared);
  return declared;
}

const publicRoutes = new Set<string>();

/** A page that opens without a session: who comes there has none yet, or brings a token. */
export function publicPage(route: `/korvel${string}`): void {
  publicRoutes.add(route);
}

export const declaredPages = (): readonly Page[] => [...new Set(pages.values())];
export const declaredPage = (route: string): Page | undefined => pages.get(route);
export const declaredPublicRoutes = (): ReadonlySet<string> => publicRoutes;
