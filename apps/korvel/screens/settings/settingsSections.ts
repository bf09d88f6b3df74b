import type { LucideIcon } from 'lucide-react-native';
import Building2 from 'lucide-react-native/icons/building-2';
import CloudUpload from 'lucide-react-native/icons/cloud-upload';
import FileSpreadsheet from 'lucide-react-native/icons/file-spreadsheet';
import FileText from 'lucide-react-native/icons/file-text';
import Monitor from 'lucide-react-native/icons/monitor';
import Percent from 'lucide-react-native/icons/percent';
import Plug from 'lucide-react-native/icons/plug';
import Receipt from 'lucide-react-native/icons/receipt-text';
import RefreshCw from 'lucide-react-native/icons/refresh-cw';
import ShieldCheck from 'lucide-react-native/icons/shield-check';
import Store from 'lucide-react-native/icons/store';
import { quotationRights } from '@/apps/korvel/offline/orders/quotations/quotationRights';
import type { PermissionKey } from '@/apps/korvel/offline/session/permissionKeys';
import type { BusinessVerticalId } from '@/apps/korvel/offline/workspace/types';
import { editionOf } from '@/apps/korvel/services/editions/businessVerticals';
import { SETTINGS_RIGHTS, STORE_RIGHTS } from '@/apps/korvel/services/settings/settingsRights';

export type SettingsTab =
  | 'Business'
  | 'Display'
  | 'Taxes'
  | 'Branches'
  | 'Receipts'
  | 'Integrations'
  | 'Data Setup & Import'
  | 'Updates'
  | 'Backup & Restore'
  | 'Security'
  | 'Papers';

export interface SettingsHubSection {
  /** The section's name in links. */
  tab: SettingsTab;
  label: string;
  desc: string;
  accent: string;
  soft: string;
  icon: LucideIcon;
  /** Any of them opens it. */
  opens: readonly PermissionKey[];
  /** Shown to trades with this trait alone. */
  trait?: 'quotesOnPaper';
}

const SETTINGS_HUB_SECTIONS: readonly SettingsHubSection[] = [
  {
    tab: 'Business',
    label: 'Store Profile',
    desc: 'Update your store information, logo, and contact details.',
    accent: '#0F8B85',
    soft: '#E6F7F5',
    icon: Store,
    opens: STORE_RIGHTS,
  },
  {
    tab: 'Display',
    label: 'Display',
    desc: 'Choose the premium background used throughout this business workspace.',
    accent: '#8B5CF6',
    soft: '#F2ECFF',
    icon: Monitor,
    opens: STORE_RIGHTS,
  },
  {
    tab: 'Taxes',
    label: 'Tax & Service Charge',
    desc: 'Set the tax percentage, inclusive or exclusive pricing, and service-charge rules.',
    accent: '#D97706',
    soft: '#FEF6E0',
    icon: Percent,
    opens: SETTINGS_RIGHTS,
  },
  {
    tab: 'Branches',
    label: 'Branches & POS Units',
    desc: 'Manage branches, POS units and the cashier of this device.',
    accent: '#4F46E5',
    soft: '#EEEDFE',
    icon: Building2,
    opens: SETTINGS_RIGHTS,
  },
  {
    tab: 'Receipts',
    label: 'POS & Receipts',
    desc: 'Configure printers, receipt fields, paper size, and checkout device behavior.',
    accent: '#2563EB',
    soft: '#EAF1FF',
    icon: Receipt,
    opens: STORE_RIGHTS,
  },
  {
    tab: 'Papers',
    label: 'Duvozoz Settings',
    desc: 'Quotations and other papers: their look, numbers and terms, where copies go, and the workbook import.',
    accent: '#247A45',
    soft: '#EAF7EE',
    icon: FileText,
    opens: [...STORE_RIGHTS, quotationRights.manage],
    trait: 'quotesOnPaper',
  },
  {
    tab: 'Integrations',
    label: 'Discounts & Integrations',
    desc: 'Manage automatic discounts and connected sales or payment services.',
    accent: '#16A34A',
    soft: '#E8FBEF',
    icon: Plug,
    opens: SETTINGS_RIGHTS,
  },
  {
    tab: 'Data Setup & Import',
    label: 'Data Setup & Import',
    desc: 'Securely import products, inventory, customers, employees, and payroll for any module.',
    accent: '#087968',
    soft: '#E8F8F4',
    icon: FileSpreadsheet,
    opens: SETTINGS_RIGHTS,
  },
  {
    tab: 'Updates',
    label: 'Updates & Notification',
    desc: 'Install app updates and manage notification preferences.',
    accent: '#DC2626',
    soft: '#FEECEC',
    icon: RefreshCw,
    opens: STORE_RIGHTS,
  },
  {
    tab: 'Backup & Restore',
    label: 'Backup & Data',
    desc: 'Backup your data and restore when needed.',
    accent: '#0EA5E9',
    soft: '#E7F7FE',
    icon: CloudUpload,
    opens: SETTINGS_RIGHTS,
  },
  {
    tab: 'Security',
    label: 'Security & Data Reset',
    desc: 'Manage PIN security and reset all branch operational data.',
    accent: '#7C3AED',
    soft: '#F1EBFE',
    icon: ShieldCheck,
    opens: SETTINGS_RIGHTS,
  },
];

/** The names that notices of the agri-vet documents have for the section with their names and numbers. */
const AGRIVET_LINKS: readonly string[] = ['agrivet', 'duvozoz'];

export const sectionsOf = (vertical: BusinessVerticalId): readonly SettingsHubSection[] =>
  SETTINGS_HUB_SECTIONS.filter(({ trait }) => !trait || editionOf(vertical)[trait]);

/** The section that a link asks for; none for whatever is no section. */
export function sectionOfLink(
  tab: string | undefined,
  vertical: BusinessVerticalId,
): SettingsHubSection | undefined {
  const wanted = tab && AGRIVET_LINKS.includes(tab) ? 'Papers' : tab;
  return sectionsOf(vertical).find((section) => section.tab === wanted);
}

export const linkOfSection = (tab: SettingsTab): string => `/korvel/settings?tab=${encodeURIComponent(tab)}`;
