import type { Edition } from '@/apps/korvel/services/editions/edition';
import { pageName } from '@/apps/korvel/services/navigation/pageNames';

export interface CustomerTab {
  key: string;
  label: string;
  /** A page of its own. */
  route?: string;
}

/** What staff may do with cards: give them, or set them up. */
export interface CardRights {
  mayGive: boolean;
  maySetUp: boolean;
}

/** People first, then their cards, then what the trade keeps of them beside that. */
export function customerTabsForVertical(vertical: Edition, { mayGive, maySetUp }: CardRights): CustomerTab[] {
  const cards: CustomerTab[] = [
    { key: 'points_cards', label: 'Points' },
    { key: 'punch_cards', label: 'Punch' },
    { key: 'membership_cards', label: vertical.people ? 'Memberships' : 'Membership' },
  ];
  return [
    { key: 'customers', label: pageName('/korvel/customers', vertical) },
    ...(maySetUp ? [{ key: 'programs', label: 'Card Programs' }] : []),
    ...(mayGive ? cards : []),
    ...(vertical.customerTabs ?? []),
  ];
}
