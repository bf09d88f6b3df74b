/*
 * Chooses and frames the picture for one slide. An intro slide gets the section's icon and words
 * whatever its key; otherwise the key is looked up among the drawn screens, and where none is
 * found a welcome picture with a label and subtitle takes its place. The two maps are also joined
 * into the set of known keys, so an entry added to either one becomes known without a further
 * step.
 */
import type { ComponentType } from 'react';
import { View } from 'react-native';
import { ink, type VisualProps } from './kit';
import {
  BackupSetupVisual,
  CxFormVisual,
  CxLoyaltyVisual,
  CxMembershipVisual,
  ExpenseFormVisual,
  PayrollFormVisual,
  PayrollRunVisual,
  PayrollSlipVisual,
  RemitApproveVisual,
  RemitFormVisual,
  ReportsBreakdownVisual,
  ReportsChartVisual,
  ReportsExportVisual,
  RolesGridVisual,
} from './officeScreens';
import { SectionIntro } from './SectionIntro';
import {
  PosCheckoutVisual,
  PosGridVisual,
  PosParkVisual,
  PosPaymentVisual,
  PosPinVisual,
  PosQtyVisual,
  PosReceiptVisual,
  PosRefundVisual,
  PosSplitVisual,
  PosTransactionsVisual,
  PosVoidedVisual,
  PosVoidVisual,
  PosWelcomeVisual,
  TxListVisual,
} from './saleScreens';
import {
  InvAdjustVisual,
  InvBarcodeVisual,
  InvFormVisual,
  InvListVisual,
  PoFormVisual,
  PoReceiveVisual,
  StockCountVisual,
} from './stockScreens';
import { SuccessVisual, WelcomeVisual } from './welcomeScreens';

/**
 * Takes the size and pulse that the drawings need, and adds the two props that choose among them.
 */
export interface SlideVisualProps extends VisualProps {
  /**
   * Any string is accepted. One that neither map knows gives the general welcome picture instead
   * of an error.
   */
  visualKey: string;
  /** The first slide of a tutorial shows what the part of the app is for. */
  intro: boolean;
}

/**
 * An entry here wins over one with the same key among the welcomes, since the screen is tried
 * first. Each component must manage with size and pulse alone: the key is not passed on to it.
 */
const screens = new Map<string, ComponentType<VisualProps>>([
  ['welcome-pos', PosWelcomeVisual],
  ['pos-grid', PosGridVisual],
  ['pos-qty', PosQtyVisual],
  ['pos-checkout', PosCheckoutVisual],
  ['pos-payment', PosPaymentVisual],
  ['pos-receipt', PosReceiptVisual],
  ['pos-transactions', PosTransactionsVisual],
  ['pos-void', PosVoidVisual],
  ['pos-pin', PosPinVisual],
  ['pos-voided', PosVoidedVisual],
  ['pos-park', PosParkVisual],
  ['pos-split', PosSplitVisual],
  ['pos-refund', PosRefundVisual],
  ['inv-list', InvListVisual],
  ['inv-form', InvFormVisual],
  ['inv-adjust', InvAdjustVisual],
  ['inv-barcode', InvBarcodeVisual],
  ['stock-count', StockCountVisual],
  ['po-form', PoFormVisual],
  ['po-receive', PoReceiveVisual],
  ['cx-form', CxFormVisual],
  ['cx-loyalty', CxLoyaltyVisual],
  ['cx-membership', CxMembershipVisual],
  ['reports-chart', ReportsChartVisual],
  ['reports-breakdown', ReportsBreakdownVisual],
  ['reports-export', ReportsExportVisual],
  ['remit-form', RemitFormVisual],
  ['remit-approve', RemitApproveVisual],
  ['payroll-form', PayrollFormVisual],
  ['payroll-run', PayrollRunVisual],
  ['payroll-slip', PayrollSlipVisual],
  ['tx-list', TxListVisual],
  ['expense-form', ExpenseFormVisual],
  ['backup-setup', BackupSetupVisual],
  ['roles-grid', RolesGridVisual],
  ['success', SuccessVisual],
]);

/**
 * Used twice: as the words for 'welcome-generic' and as the fallback for an unknown key, so those
 * two look the same.
 */
const anything = ['Korvel', 'Learn and grow.'] as const;

/**
 * Words for keys without a screen of their own, all shown through the one welcome picture. They
 * appear when the slide is not an intro; an intro takes its words from the section list instead,
 * so 'welcome-reports' can read differently in the two.
 */
const welcomes = new Map<string, readonly [label: string, subtitle: string]>([
  ['welcome-inventory', ['Inventory', 'Track every item.']],
  ['welcome-customers', ['Customers', 'Know your regulars.']],
  ['welcome-reports', ['Reports', 'See your numbers.']],
  ['welcome-remittance', ['Remittance', 'Close your shift.']],
  ['welcome-payroll', ['Team & Payroll', 'Pay your people right.']],
  ['welcome-generic', anything],
  ['auth-login', ['Login', 'Session, role, remember me.']],
  ['auth-reset', ['Password', 'Forgot and reset flow.']],
  ['auth-invite', ['Invitation', 'Business access setup.']],
  ['settings-owner-business', ['Business Setup', 'Owner, branch, Business ID.']],
  ['settings-taxes', ['Taxes', 'Service Charge rules.']],
]);

/** The names of all drawings that a slide may have. */
export const visualKeys: ReadonlySet<string> = new Set([...screens.keys(), ...welcomes.keys()]);

/** The drawing above a slide's text. Its goods and sums are made up. */
export function SlideVisual({ visualKey, intro, ...props }: SlideVisualProps) {
  // Both values are read here but also stay in the rest props, which therefore still hold width,
  // height and pulse for the drawing.
  const { width, height } = props;
  const Screen = screens.get(visualKey);
  // Looked up even when a screen is found, in which case the words go unused.
  const [label, subtitle] = welcomes.get(visualKey) ?? anything;
  return (
    <View
      style={{ width, height, overflow: 'hidden', backgroundColor: ink.bg, pointerEvents: 'none' }}
      aria-hidden
    >
      {intro ? (
        <SectionIntro visualKey={visualKey} width={width} height={height} />
      ) : Screen ? (
        <Screen {...props} />
      ) : (
        <WelcomeVisual {...props} label={label} subtitle={subtitle} />
      )}
    </View>
  );
}
