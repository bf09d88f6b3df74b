import Share2 from 'lucide-react-native/icons/share-2';
import { StyleSheet, View } from 'react-native';
import { AmountRow } from '@/apps/korvel/components/pos/AmountRow';
import { saleTimeText } from '@/apps/korvel/components/pos/saleTimeText';
import { Code128Barcode } from '@/apps/korvel/components/printing/Code128Barcode';
import { useBusinessWorkspace } from '@/apps/korvel/components/workspace/BusinessWorkspaceProvider';
import type { SaleTransaction } from '@/apps/korvel/offline/sales/records';
import type { BusinessProfile } from '@/apps/korvel/offline/workspace/records';
import { soldQuantity } from '@/apps/korvel/services/pos/cart/measureKind';
import {
  addedTax,
  discountLabelOf,
  isPaidInCash,
  ORDER_TYPE_LABELS,
  receiptNumberOf,
  receiptTextOf,
  rewardProcessorOf,
  shownServiceCharge,
  tendersOf,
} from '@/apps/korvel/services/pos/saleReceipt';
import { sendText } from '@/platform/paper/sendText';
import { formatPeso } from '@/platform/values/money';
import { AppText } from '@/ui/AppText';
import { Printer } from '@/ui/icons/lineIcons';
import { KitButton } from '@/ui/kit/KitButton';
import { useKeyedText } from '@/ui/language/useVisibleText';
import { colors, fontWeight, radii, spacing } from '@/ui/tokens';
import { PanelFrame } from './PanelFrame';
import { usePrintReceipt } from './usePrintReceipt';

interface ReceiptPreviewProps {
  sale: SaleTransaction;
  profile?: BusinessProfile;
  /** Known while the customer is still there. */
  tendered?: number;
  change?: number;
  onClose: () => void;
}

/** The customer's receipt, as paper would show it. */
export function ReceiptPreview({ sale, profile, tendered, change, onClose }: ReceiptPreviewProps) {
  const { vertical } = useBusinessWorkspace();
  const textOf = useKeyedText();
  const print = usePrintReceipt(sale);
  const isReward = sale.transactionKind === 'reward_claim';
  const isFoodService = vertical.id === 'cafe' || vertical.id === 'resto';
  const storeName = profile?.businessName || 'Korvel';
  const number = receiptNumberOf(sale);
  const time = saleTimeText(sale.createdAt);
  const charge = shownServiceCharge(sale, profile);
  const tax = addedTax(sale, profile);

  async function share() {
    const input = { sale, profile, time: time.join(' '), tendered, change, isFoodService };
    await sendText({ text: receiptTextOf(input), title: `Receipt ${number}` });
  }

  return (
    <PanelFrame
      title={isReward ? 'Reward Claim Receipt' : 'Receipt Preview'}
      onClose={onClose}
      footer={
        <View style={styles.buttons}>
          <KitButton
            label="Print"
            icon={<Printer size={18} color={colors.textOnBrand} />}
            onPress={print}
            style={styles.button}
          />
          <KitButton
            label="Share"
            tone="secondary"
            icon={<Share2 size={18} color={colors.brand} />}
            onPress={share}
            style={styles.button}
          />
        </View>
      }
    >
      <View style={styles.paper}>
        {sale.status === 'voided' ? <AppText style={styles.voided}>VOIDED</AppText> : null}
        <Line muted says={vertical.name} />
        <AppText translate={false} style={styles.store}>
          {storeName}
        </AppText>
        <Line says={`Receipt No. ${number}`} />
        {sale.operationalOrderNumber ? <Line says={`Order No. ${sale.operationalOrderNumber}`} /> : null}
        <Line muted says={time.join(' · ')} />
        {isReward ? (
          <Line
            says={`Claim ${sale.rewardClaim?.claimCode ?? ''} · Processed by ${rewardProcessorOf(sale)}`}
          />
        ) : null}
        {isFoodService && sale.orderType ? (
          <Line says={`Order Type: ${ORDER_TYPE_LABELS[sale.orderType] ?? sale.orderType}`} />
        ) : null}
        <View style={styles.rule} />
        <Goods name="ITEM" quantity="QTY" price="PRICE" sum="SUBTOTAL" isHead />
        {sale.items.map((item) => (
          <View key={item.id}>
            <Goods
              name={item.name}
              quantity={soldQuantity(item)}
              price={formatPeso(item.price)}
              sum={formatPeso(item.lineTotal)}
            />
            {item.modifiers?.map(({ id, name }) => (
              <AppText key={id} translate={false} muted variant="caption">
                {`+ ${name}`}
              </AppText>
            ))}
          </View>
        ))}
        <View style={styles.rule} />
        <AmountRow label="Subtotal" amount={sale.subtotal} />
        {sale.discountTotal > 0 ? (
          <AmountRow label={discountLabelOf(sale)} tone="less" amount={sale.discountTotal} />
        ) : null}
        {charge ? <AmountRow label={charge.name} amount={charge.amount} /> : null}
        {tax ? <AmountRow label={tax.name} amount={tax.amount} /> : null}
        <AmountRow label="TOTAL" amount={sale.total} tone="total" />
        <View style={styles.rule} />
        {tendersOf(sale).map(({ key, label, amount, reference }) => (
          <AmountRow
            key={key}
            translate={false}
            label={[label, reference].filter(Boolean).join(' · ')}
            amount={amount}
          />
        ))}
        {isPaidInCash(sale) && tendered !== undefined && change !== undefined ? (
          <>
            <AmountRow label="Tendered" amount={tendered} />
            <AmountRow translate={false} label={textOf('change_due')} amount={change} />
          </>
        ) : null}
        <View style={styles.rule} />
        <Line muted says="SCAN TO FIND TRANSACTION" />
        <View style={styles.barcode}>
          <Code128Barcode value={number} width={240} height={58} />
        </View>
        <Line muted says={storeName} />
        <Line muted says="Powered by Zandoro" />
      </View>
    </PanelFrame>
  );
}

/** A receipt is printed in one language: this is what the paper says. */
function Line({ says, muted = false }: { says: string; muted?: boolean }) {
  return (
    <AppText translate={false} muted={muted} variant="caption" style={styles.line}>
      {says}
    </AppText>
  );
}

interface GoodsProps {
  name: string;
  quantity: string;
  price: string;
  sum: string;
  isHead?: boolean;
}

function Goods({ name, quantity, price, sum, isHead = false }: GoodsProps) {
  const column = isHead && styles.column;
  const number = {
    translate: false,
    numberOfLines: 1,
    adjustsFontSizeToFit: true,
    variant: 'caption',
  } as const;
  return (
    <View style={styles.goods}>
      <AppText translate={false} numberOfLines={2} variant="caption" style={[styles.name, column]}>
        {name}
      </AppText>
      <AppText {...number} style={[styles.number, styles.quantity, column]}>
        {quantity}
      </AppText>
      <AppText {...number} style={[styles.number, column]}>
        {price}
      </AppText>
      <AppText {...number} style={[styles.number, column]}>
        {sum}
      </AppText>
    </View>
  );
}

const styles = StyleSheet.create({
  paper: {
    gap: spacing.xs,
    padding: spacing.lg,
    borderRadius: radii.sm,
    borderWidth: 1,
    borderColor: colors.border,
    backgroundColor: '#FFFEFA',
  },
  voided: {
    alignSelf: 'center',
    paddingHorizontal: spacing.lg,
    borderWidth: 2,
    borderColor: colors.danger,
    color: colors.danger,
    fontSize: 20,
    lineHeight: 28,
    fontWeight: fontWeight.bold,
    letterSpacing: 3,
  },
  store: { textAlign: 'center', fontSize: 18, lineHeight: 24, fontWeight: fontWeight.bold },
  line: { textAlign: 'center' },
  rule: {
    marginVertical: spacing.xs,
    borderTopWidth: 1,
    borderStyle: 'dashed',
    borderColor: colors.borderStrong,
  },
  goods: { flexDirection: 'row', gap: spacing.xs },
  column: { color: colors.textMuted, fontSize: 10 },
  name: { flex: 5, minWidth: 0 },
  quantity: { flex: 2 },
  number: { flex: 3, minWidth: 0, textAlign: 'right', fontVariant: ['tabular-nums'] },
  barcode: { alignItems: 'center' },
  buttons: { flexDirection: 'row', gap: spacing.sm },
  button: { flex: 1 },
});
