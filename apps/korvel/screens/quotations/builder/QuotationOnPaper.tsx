import { StyleSheet, View } from 'react-native';
import type { PlenboQuotation } from '@/apps/korvel/offline/orders/quotations/quotation';
import { quotationChip } from '@/apps/korvel/screens/quotations/quotationWords';
import { formatPeso } from '@/platform/values/money';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { cardSurface } from '@/ui/cardSurface';
import { KitButton } from '@/ui/kit/KitButton';
import { KitStatusChip } from '@/ui/kit/KitStatusChip';
import { fontWeight, radii, spacing } from '@/ui/tokens';

interface QuotationOnPaperProps {
  draft: PlenboQuotation;
  /** Somebody else has put it on paper while more was typed here. */
  isLeftOut: boolean;
  onFollowUp: () => void;
  onPreview: () => void;
  onNew: () => void;
}

/**
 * Shows what the customer has in writing. It is changed by a revision, so that no paper says what the books
 * don't.
 */
export const QuotationOnPaper = ({
  draft,
  isLeftOut,
  onFollowUp,
  onPreview,
  onNew,
}: QuotationOnPaperProps) => (
  <View style={styles.stage}>
    <View style={styles.card}>
      <View style={atoms.line}>
        <AppText role="heading" variant="title" style={atoms.fill}>
          Quotation completed
        </AppText>
        <KitStatusChip {...quotationChip(draft.status)} />
      </View>
      <AppText translate={false} style={styles.total}>
        {formatPeso(draft.totals.grandTotal)}
      </AppText>
      {isLeftOut ? (
        <AppText role="alert" style={atoms.danger}>
          Another device has put it on paper without your last changes. They are still here: start a revision
          to add them.
        </AppText>
      ) : (
        <AppText muted>PDF generated and saved. Changes to it begin with a revision.</AppText>
      )}
      <KitButton label="Customer accepts, link, job order" onPress={onFollowUp} />
      <KitButton tone="secondary" label="Create new quotation" onPress={onNew} />
      <KitButton tone="secondary" label="Open PDF" onPress={onPreview} />
    </View>
  </View>
);

const styles = StyleSheet.create({
  stage: { flex: 1, alignItems: 'center', padding: spacing.lg },
  card: {
    width: '100%',
    maxWidth: 560,
    gap: spacing.md,
    padding: spacing.xl,
    borderRadius: radii.xl,
    ...cardSurface,
  },
  total: { fontSize: 30, lineHeight: 38, fontWeight: fontWeight.bold, fontVariant: ['tabular-nums'] },
});
