/*
 * Shows the icon, name and purpose of the part of the app that a slide's key belongs to. The key
 * is matched against an ordered list, the entry found gives the words, and its route gives the
 * menu icon. The frame's size then decides whether the words stand below the icon or beside it,
 * and how large the tile is. Nothing is stored between renders, so the same key and size give the
 * same picture.
 */
import { StyleSheet, View } from 'react-native';
import { getKorvelMenuIconForRoute } from '@/apps/korvel/components/shell/menu/menuIconForRoute';
import { inBoth } from '@/platform/values/inBoth';
import { AppText } from '@/ui/AppText';
import { type Frame, ink } from './kit';

/**
 * The route serves to look up the menu icon; nothing here navigates to it. That is why several
 * entries can share '/korvel/settings'.
 */
interface Section {
  /** Keys, and beginnings of keys that end in a hyphen. */
  keys: readonly string[];
  label: string;
  subtitle: string;
  route: string;
}

/** The first that a key belongs to. */
const sections: readonly Section[] = [
  {
    keys: ['tx-', 'pos-transactions', 'pos-voided'],
    label: 'Transactions',
    subtitle: inBoth('Review sales and status.', 'Balikan ang bawat benta.'),
    route: '/korvel/transactions',
  },
  {
    keys: ['pos-receipt'],
    label: 'Receipts',
    subtitle: inBoth('Print and reprint proof.', 'Mag-print, pati ng dating resibo.'),
    route: '/korvel/receipts',
  },
  {
    keys: ['welcome-pos', 'pos-'],
    label: 'POS',
    subtitle: inBoth('Sell and checkout.', 'Magbenta at maningil.'),
    route: '/korvel/pos',
  },
  {
    keys: ['po-'],
    label: 'Purchase Orders',
    subtitle: inBoth('Order and receive stock.', 'Umorder at tumanggap ng paninda.'),
    route: '/korvel/purchase-orders',
  },
  {
    keys: ['welcome-inventory', 'stock-count', 'inv-'],
    label: 'Inventory',
    subtitle: inBoth('Track every item.', 'Alamin kung ilan pa ang natitira.'),
    route: '/korvel/inventory',
  },
  {
    keys: ['cx-loyalty'],
    label: 'Loyalty',
    subtitle: inBoth('Reward repeat customers.', 'Bigyan ng reward ang mga suki.'),
    route: '/korvel/loyalty',
  },
  {
    keys: ['cx-membership'],
    label: 'Membership',
    subtitle: inBoth('Manage customer plans.', 'Mga plan ng customer.'),
    route: '/korvel/membership',
  },
  {
    keys: ['welcome-customers', 'cx-'],
    label: 'Customers',
    subtitle: inBoth('Know your regulars.', 'Kilalanin ang mga suki mo.'),
    route: '/korvel/customers',
  },
  {
    keys: ['welcome-reports', 'reports-'],
    label: 'Reports',
    subtitle: inBoth('Read your numbers.', 'Alamin kung kumikita ka.'),
    route: '/korvel/reports',
  },
  {
    keys: ['welcome-remittance', 'remit-'],
    label: 'Payment',
    subtitle: inBoth('Close and approve payments.', 'Bilangin at ipasa ang pera.'),
    route: '/korvel/cash',
  },
  {
    keys: ['expense-form'],
    label: 'Expenses',
    subtitle: inBoth('Record store costs.', 'Ilista ang gastos ng tindahan.'),
    route: '/korvel/expenses',
  },
  {
    keys: ['welcome-payroll', 'payroll-'],
    label: 'Payroll',
    subtitle: inBoth('Manage employee pay.', 'Sahod ng mga tao mo.'),
    route: '/korvel/payroll',
  },
  {
    keys: ['roles-grid'],
    label: 'Roles',
    subtitle: inBoth('Control staff access.', 'Sino ang puwedeng gumawa ng ano.'),
    route: '/korvel/roles',
  },
  {
    keys: ['auth-'],
    label: 'Login',
    subtitle: inBoth('Access your store safely.', 'Ligtas na pagpasok sa tindahan mo.'),
    route: '/korvel/settings',
  },
  {
    keys: ['settings-'],
    label: 'Settings',
    subtitle: inBoth('Set up your store.', 'Ayusin ang tindahan mo.'),
    route: '/korvel/settings',
  },
  {
    keys: ['backup-setup'],
    label: inBoth('Backup', 'Backup'),
    subtitle: inBoth('Protect your store data.', 'Para hindi mawala ang mga tala mo.'),
    route: '/korvel/settings',
  },
];

/**
 * Stands in for keys that no entry claims, such as 'success', so the lookup has a result for every
 * string. Its empty key list would match nothing, which is why it stays out of the list above.
 */
const anything: Section = {
  keys: [],
  label: inBoth('Korvel', 'Korvel'),
  subtitle: inBoth('Start this guide.', 'Simulan natin.'),
  route: '/korvel/settings',
};

/**
 * A key that ends in a hyphen matches by prefix, any other only in full, and the first hit in list
 * order wins. So 'pos-receipt' reaches Receipts, while 'pos-void' passes 'pos-voided' without a
 * match and lands on POS through 'pos-'. A specific key must stand above the prefix that covers
 * it: 'cx-loyalty' below 'cx-' would never be reached.
 */
const sectionOf = (visualKey: string): Section =>
  sections.find(({ keys }) =>
    keys.some((key) => (key.endsWith('-') ? visualKey.startsWith(key) : visualKey === key)),
  ) ?? anything;

/**
 * Below this height the words stand beside the picture: on a phone there is no room for one below the other.
 */
const lowBelow = 180;

/** The part of the app that a tutorial belongs to, and what it is for. */
export function SectionIntro({ visualKey, width, height }: Frame & { visualKey: string }) {
  const { label, subtitle, route } = sectionOf(visualKey);
  // Where the lookup gives no icon, the tile is still drawn, but empty, so the words keep their
  // place.
  const Icon = getKorvelMenuIconForRoute(route);
  const isLow = height < lowBelow;
  // The smallest of three limits: a fixed 104, about a third of the width, and the height less 20
  // so that the tile stays inside a low frame. At 320 by 200 it is 102.4; at 320 by 90 it is 70,
  // and the icon in it shrinks from 44 to 38.5.
  const side = Math.min(104, 0.32 * width, height - 20);
  return (
    <View style={[styles.frame, isLow && styles.low, { width, height }]}>
      <View style={[styles.tile, { width: side, height: side }]}>
        {Icon ? <Icon color={ink.brand} size={Math.min(44, side * 0.55)} /> : null}
      </View>
      <View style={isLow ? styles.beside : styles.below}>
        <AppText numberOfLines={2} style={[styles.label, isLow && styles.left]}>
          {label}
        </AppText>
        <AppText numberOfLines={2} style={[styles.subtitle, isLow && styles.left]}>
          {subtitle}
        </AppText>
      </View>
    </View>
  );
}

/**
 * In a low frame the row direction turns the gap of 18 into a sideways one. The words may then
 * shrink, so that long ones wrap beside the tile instead of running out of the frame.
 */
const styles = StyleSheet.create({
  frame: {
    alignItems: 'center',
    justifyContent: 'center',
    gap: 18,
    paddingHorizontal: 16,
    backgroundColor: ink.bg,
  },
  low: { flexDirection: 'row' },
  tile: {
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 24,
    borderWidth: 1,
    borderColor: ink.border,
    backgroundColor: ink.surface,
    shadowColor: '#0D3B39',
    shadowOpacity: 0.1,
    shadowRadius: 16,
    shadowOffset: { width: 0, height: 6 },
    elevation: 2,
  },
  below: { gap: 4 },
  beside: { gap: 4, flexShrink: 1 },
  label: { fontSize: 20, fontWeight: '800', lineHeight: 25, color: ink.brand, textAlign: 'center' },
  subtitle: { fontSize: 11, fontWeight: '600', lineHeight: 15, color: ink.muted, textAlign: 'center' },
  left: { textAlign: 'left' },
});
