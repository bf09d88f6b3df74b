import { lazy, type ReactNode, Suspense, useEffect, useEffectEvent } from 'react';
import { StyleSheet, useWindowDimensions, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { leaveForms } from '@/apps/korvel/components/forms/unsavedChanges';
import { AdjustmentsPanel } from '@/apps/korvel/components/pos/checkout/AdjustmentsPanel';
import { CustomerPickerSection } from '@/apps/korvel/components/pos/checkout/CustomerPickerSection';
import { OrderDetailsPanel } from '@/apps/korvel/components/pos/checkout/OrderDetailsPanel';
import { PanelFrame } from '@/apps/korvel/components/pos/completion/PanelFrame';
import { usePosLocalState } from '@/apps/korvel/components/pos/usePosLocalState';
import { useSaleCustomer } from '@/apps/korvel/components/pos/useSaleCustomer';
import { goodsText } from '@/apps/korvel/components/sales/soldText';
import { useVerifiedKorvelSession } from '@/apps/korvel/components/session/KorvelAccessProvider';
import { useCan } from '@/apps/korvel/components/session/useCan';
import type { ModifierGroup } from '@/apps/korvel/offline/editions/editionRecords';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import type { BusinessVerticalId } from '@/apps/korvel/offline/workspace/records';
import { CartPanel } from '@/apps/korvel/screens/pos/cart/CartPanel';
import { LineEditor } from '@/apps/korvel/screens/pos/cart/LineEditor';
import { ModifierPicker } from '@/apps/korvel/screens/pos/cart/ModifierPicker';
import { SendToKitchen, waitsForKitchen } from '@/apps/korvel/screens/pos/cart/SendToKitchen';
import type { Technician } from '@/apps/korvel/screens/pos/cart/TechnicianField';
import type { AdvanceOrders } from '@/apps/korvel/screens/pos/orders/useAdvanceOrders';
import type { OpenBills } from '@/apps/korvel/screens/pos/orders/useOpenBills';
import { BatchPicker } from '@/apps/korvel/screens/pos/shelf/BatchPicker';
import { operationalOrderOf } from '@/apps/korvel/services/orders/operationalOrder';
import { posCartLineKey } from '@/apps/korvel/services/pos/cart/linePricing';
import type { PosCart } from '@/apps/korvel/services/pos/cart/posCart';
import type { PosBatch, PosProductShell } from '@/apps/korvel/services/pos/posCatalog';
import { confirm } from '@/platform/device/dialogs';
import { fillText } from '@/platform/values/filledText';
import { atoms } from '@/ui/atoms';
import { KitButton } from '@/ui/kit/KitButton';
import { LoadingSpinner } from '@/ui/lists/LoadingSpinner';
import { ModalLayer } from '@/ui/ModalLayer';
import { breakpoints, colors, radii } from '@/ui/tokens';
import { ReasonPanel } from './ReasonPanel';
import { TillPayment } from './TillPayment';
import type { useCounterSale } from './useCounterSale';
import type { useDiscountGate } from './useDiscountGate';

/** Not of every sale: the till opens sooner without them. */
const AdvanceOrderSheet = lazy(async () => ({
  default: (await import('@/apps/korvel/screens/pos/orders/AdvanceOrderSheet')).AdvanceOrderSheet,
}));
const ClaimPanel = lazy(async () => ({
  default: (await import('@/apps/korvel/screens/pos/rewards/ClaimPanel')).ClaimPanel,
}));
const OpenBillList = lazy(async () => ({
  default: (await import('@/apps/korvel/screens/orders/OpenBills')).OpenBills,
}));
const ShiftSummary = lazy(async () => ({ default: (await import('./ShiftSummary')).ShiftSummary }));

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
  /** What a guest is asked about, before it goes into the cart. */
  dish?: { product: PosProductShell; groups: readonly ModifierGroup[] };
  /** Whose batch is asked for. */
  product?: PosProductShell;
  /** Of a reward, as it was scanned. */
  code?: string;
  /** The open bill that was held. */
  billId?: string;
  /** Where it was opened, and goes back to. */
  from?: OpenSheet['name'];
}

/** What is in the cart already is somebody's, too. */
const PARK_FIRST = {
  title: 'There is a sale in the cart',
  message: 'It will be parked, so that you can go on with it later.',
  confirmLabel: 'Park it',
};

/** They show lines: without any there is nothing to see. */
const NEEDS_LINES: ReadonlyArray<OpenSheet['name'] | undefined> = [
  'cart',
  'line',
  'cancel',
  'adjustments',
  'payment',
  'advance',
];

interface TillSheetProps {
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
  /** What has to be seen also while somebody pays. */
  notices: ReactNode;
}

/** Whatever lies over the shelf: from the thumb up on a phone, in the middle elsewhere. */
export function TillSheet(props: TillSheetProps) {
  const { cart, open, onOpen, counter } = props;
  const { cart: lines } = usePosLocalState(cart);
  const { width, height } = useWindowDimensions();
  const insets = useSafeAreaInsets();
  const isWide = width >= breakpoints.mobile;
  const isEmptied = lines.length === 0 && NEEDS_LINES.includes(open?.name);
  const isHidden = isEmptied || (isWide && open?.name === 'cart');
  const forget = useEffectEvent(() => onOpen(undefined));
  useEffect(() => {
    // Or it would come back with the next customer's first item.
    if (isEmptied) forget();
  }, [isEmptied]);
  const close = () => {
    if (!counter.isCompleting) leaveForms(() => onOpen(open?.from && { name: open.from }));
  };
  return (
    <ModalLayer
      visible={open !== undefined && !isHidden}
      animated={false}
      onClose={close}
      name={SHEET_NAMES[open?.name ?? 'cart']}
      closeName="Close"
      stageStyle={isWide ? undefined : styles.stage}
      style={[
        styles.card,
        isWide && open?.name === 'parked' && styles.board,
        { maxHeight: height * 0.94 },
        !isWide && [styles.sheet, { paddingBottom: insets.bottom }],
      ]}
    >
      <Suspense fallback={<LoadingSpinner />}>
        {open ? <SheetContent {...props} open={open} onClose={close} isWide={isWide} /> : null}
      </Suspense>
      {open ? props.gate.pinPromptElement : null}
    </ModalLayer>
  );
}

interface SheetContentProps extends TillSheetProps {
  open: OpenSheet;
  isWide: boolean;
  onClose: () => void;
}

function SheetContent(props: SheetContentProps) {
  const { cart, scope, vertical, open, onOpen, onClose, gate, bills, advance } = props;
  const user = useVerifiedKorvelSession();
  const sale = usePosLocalState(cart);
  const { cart: lines, additionalCharges = [], activeOperationalOrderId } = sale;
  const mayEdit = useCan('products.edit');
  const line = lines.find((each) => posCartLineKey(each) === open.lineKey);
  const openTaken = (name: 'cart' | 'payment') =>
    onOpen(name === 'cart' && props.isWide ? undefined : { name });
  /** What is in the cart is parked, unless somebody wants to go on with it. */
  const makeRoom = async () => {
    if (lines.length === 0) return true;
    // A bill that was only looked at goes back to where it was.
    const isKept = activeOperationalOrderId !== undefined && lines.every(({ isSent }) => isSent);
    return (isKept || (await confirm(PARK_FIRST))) && bills.putAside();
  };
  async function leaveDiscounted() {
    if (await gate.allowDiscount()) onClose();
  }
  switch (open.name) {
    case 'cart':
      return (
        <CartPanel
          cart={cart}
          vertical={vertical}
          bills={bills}
          isAdvance={advance.isOn}
          onOpenOrder={() => onOpen({ name: 'order', from: 'cart' })}
          onOpenLine={(lineKey) => onOpen({ name: 'line', lineKey, from: 'cart' })}
          onCancelLine={(lineKey) => onOpen({ name: 'cancel', lineKey, from: 'cart' })}
          onOpenParked={() => onOpen({ name: 'parked' })}
          onRewards={() => onOpen({ name: 'reward', from: 'cart' })}
          onPay={() => onOpen({ name: advance.isOn ? 'advance' : 'payment' })}
          onEmptied={onClose}
        />
      );
    case 'line':
      return line ? (
        <LineEditor
          key={open.lineKey}
          line={line}
          cart={cart}
          scope={scope}
          vertical={vertical}
          staff={props.staff}
          asksTechnician={open.isAsked}
          mayChangePrice={async () => mayEdit || gate.requireOwnerPin('discounts', { detail: line.name })}
          onAdjust={() => onOpen({ ...open, name: 'adjustments' })}
          onCancel={() => onOpen({ ...open, name: 'cancel' })}
          onClose={leaveDiscounted}
        />
      ) : null;
    case 'cancel':
      return line ? (
        <ReasonPanel
          title={fillText('Cancel {name}', { name: goodsText([line]) })}
          option="It was made but not touched: back into stock"
          onGiven={async (reason, returnUnusedPrepared) => {
            if (!(await gate.requireOwnerPin('voids', { detail: line.name }))) return;
            await bills.cancelLine(posCartLineKey(line), reason, returnUnusedPrepared);
            onClose();
          }}
          onClose={onClose}
        />
      ) : null;
    case 'modifiers':
      return open.dish ? (
        <ModifierPicker
          {...open.dish}
          onAdd={(product) => {
            onClose();
            props.onAddDish(product);
          }}
          onClose={onClose}
        />
      ) : null;
    case 'batch':
      return open.product ? (
        <BatchPicker
          product={open.product}
          onChoose={(batch) => {
            onClose();
            if (open.product) props.onChooseBatch(open.product, batch);
          }}
          onClose={onClose}
        />
      ) : null;
    case 'adjustments':
      return (
        <AdjustmentsPanel
          cart={lines}
          charges={additionalCharges}
          onChange={(charges) => cart.setServing({ additionalCharges: charges })}
          lineKey={open.lineKey}
          onLeave={leaveDiscounted}
        />
      );
    case 'parked':
      return (
        <OpenBillList
          rows={bills.bills}
          heldId={open.billId}
          activeId={activeOperationalOrderId}
          onResume={async ({ raw }) => {
            if (!(await makeRoom())) return;
            cart.resumeOperationalOrder(operationalOrderOf(raw));
            // The next round is on the shelf.
            if (bills.flow) onClose();
            else openTaken('cart');
          }}
          onNew={async () => {
            if (await makeRoom()) onClose();
          }}
          onClose={onClose}
        />
      );
    case 'order':
      return (
        <PanelFrame
          title={SHEET_NAMES.order}
          onClose={onClose}
          footer={
            !advance.isOn && waitsForKitchen(sale, bills) ? (
              <View style={atoms.row}>
                <KitButton label="Done" tone="secondary" onPress={onClose} />
                <SendToKitchen bills={bills} onSent={() => onOpen(undefined)} style={atoms.fill} />
              </View>
            ) : (
              <KitButton label="Done" onPress={onClose} />
            )
          }
        >
          <OrderCustomer cart={cart} scope={scope} />
          <OrderDetailsPanel scope={scope} cart={cart} vertical={vertical} asksTable />
        </PanelFrame>
      );
    case 'advance':
      return (
        <AdvanceOrderSheet
          cart={cart}
          scope={scope}
          vertical={vertical}
          advance={advance}
          counter={props.counter}
          onPayDeposit={() => onOpen({ name: 'payment', from: 'advance' })}
          onClose={onClose}
        />
      );
    case 'reward':
      return (
        <ClaimPanel
          cart={cart}
          place={{ ...scope, businessVertical: vertical }}
          code={open.code}
          onGiven={(sale) => {
            onOpen(undefined);
            props.counter.showGiven(sale);
          }}
          onClose={onClose}
        />
      );
    case 'shift':
      return <ShiftSummary scope={scope} userId={user?.userId} onClose={onClose} />;
    default:
      return <TillPayment {...props} deposit={advance.deposit} />;
  }
}

/** For whom it is: a parked sale is found by that name, and has that customer's prices. */
function OrderCustomer({ cart, scope }: Pick<TillSheetProps, 'cart' | 'scope'>) {
  const sale = usePosLocalState(cart);
  const { customer, attach } = useSaleCustomer(cart, sale);
  return <CustomerPickerSection selected={customer} total={sale.due} onSelect={attach} {...scope} />;
}

const styles = StyleSheet.create({
  stage: { justifyContent: 'flex-end', padding: 0 },
  card: {
    width: '100%',
    maxWidth: 520,
    overflow: 'hidden',
    borderRadius: radii.xl,
    backgroundColor: colors.surface,
  },
  /** Tables side by side, as they stand in the room. */
  board: { maxWidth: 900 },
  sheet: { maxWidth: '100%', borderBottomLeftRadius: 0, borderBottomRightRadius: 0 },
});
