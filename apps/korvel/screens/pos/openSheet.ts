import type { ReactNode } from 'react';
import type { useDiscountGate } from '@/apps/korvel/components/pos/useDiscountGate';
import type { ModifierGroup } from '@/apps/korvel/offline/editions/editionRecords';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import type { BusinessVerticalId } from '@/apps/korvel/offline/workspace/types';
import type { Technician } from '@/apps/korvel/screens/pos/cart/TechnicianField';
import type { AdvanceOrders } from '@/apps/korvel/screens/pos/orders/useAdvanceOrders';
import type { OpenBills } from '@/apps/korvel/screens/pos/orders/useOpenBills';
import type { PosCart } from '@/apps/korvel/services/pos/cart/posCart';
import type { PosBatch, PosProductShell } from '@/apps/korvel/services/pos/posCatalog';
import type { useCounterSale } from './useCounterSale';

export const SHEET_NAMES = {
  cart: 'Cart',
  line: 'Item',
  cancel: 'Cancel a dish',
  modifiers: 'Options',
  batch: 'Choose expiry batch',
  adjustments: 'Fees and item discounts',
  payment: 'Payment',
  parked: 'Parked sales',
  order: 'Order Details',
  advance: 'Advance Order Details',
  reward: 'Claim Rewards',
  shift: 'Shift Summary for the Day',
};

export interface OpenSheet {
  name: keyof typeof SHEET_NAMES;
  /** The line that it is about. */
  lineKey?: string;
  /** Who does a service is all that is asked: the answer closes it. */
  isAsked?: boolean;
  /** The dish that a guest is asked about, before it goes into the cart. */
  dish?: { product: PosProductShell; groups: readonly ModifierGroup[] };
  /** Whose batch is asked for. */
  product?: PosProductShell;
  /** The code of a reward, as it was scanned. */
  code?: string;
  /** The open bill that was held. */
  billId?: string;
  /** The open bill whose guests pay their parts. */
  sharedId?: string;
  /** The sheet from which this one was opened, and to which it goes back. */
  from?: OpenSheet['name'];
}

export interface TillSheetProps {
  cart: PosCart;
  scope: BranchScope;
  vertical: BusinessVerticalId;
  staff: readonly Technician[];
  open?: OpenSheet;
  onOpen: (sheet: OpenSheet | undefined) => void;
  onAddDish: (product: PosProductShell) => void;
  onChooseBatch: (product: PosProductShell, batch?: PosBatch) => void;
  bills: OpenBills;
  advance: AdvanceOrders;
  counter: ReturnType<typeof useCounterSale>;
  gate: ReturnType<typeof useDiscountGate>;
  /** Notices that have to be seen also while somebody pays. */
  notices: ReactNode;
}
