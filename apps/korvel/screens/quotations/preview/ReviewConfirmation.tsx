import ChevronDown from 'lucide-react-native/icons/chevron-down';
import ChevronUp from 'lucide-react-native/icons/chevron-up';
import { type ReactNode, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import type { PlenboQuotation } from '@/apps/korvel/offline/orders/quotations/quotation';
import { sumsOfLine } from '@/apps/korvel/offline/orders/quotations/quotedSums';
import { namedTerm } from '@/apps/korvel/offline/orders/quotations/termsOnPaper';
import type { PaperCustomer } from '@/apps/korvel/services/quotations/issueQuotation';
import { shortDay } from '@/apps/korvel/services/quotations/papers/branchPaper';
import { fillText } from '@/platform/values/filledText';
import { formatPeso } from '@/platform/values/money';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { cardSurface } from '@/ui/cardSurface';
import { TextField } from '@/ui/forms/TextField';
import { TickBox } from '@/ui/forms/TickBox';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { FactList } from '@/ui/lists/FactList';
import { Tappable } from '@/ui/Tappable';
import { colors, radii, spacing } from '@/ui/tokens';

interface ReviewConfirmationProps {
  draft: PlenboQuotation;
  customer: PaperCustomer;
  recipient: string;
  onRecipient: (email: string) => void;
}

/** Shows what has to be right before a customer gets the quotation: one part open at a time. */
export function ReviewConfirmation(props: ReviewConfirmationProps) {
  const { draft, customer, recipient, onRecipient } = props;
  const { totals, groups, terms, taxMode, taxRate } = draft;
  const say = useVisibleText();
  const [open, setOpen] = useState<string | undefined>('Customer');
  const lines = groups.flatMap((group) => group.lines);
  const section = (title: string, summary: string, body: ReactNode) => (
    <ReviewConfirmationSection
      title={title}
      summary={summary}
      expanded={open === title}
      onPress={() => setOpen(open === title ? undefined : title)}
    >
      {body}
    </ReviewConfirmationSection>
  );
  return (
    <View style={styles.card}>
      {section(
        'Customer',
        customer.displayName,
        <>
          <AppText translate={false} style={atoms.semibold}>
            {customer.legalName || customer.displayName}
          </AppText>
          <AppText translate={false} muted>
            {[customer.phone, customer.address].filter(Boolean).join(' · ')}
          </AppText>
          <TextField
            label="Email"
            inputMode="email"
            autoCapitalize="none"
            value={recipient}
            onChangeText={onRecipient}
          />
        </>,
      )}
      {section(
        'Items',
        say(fillText(lines.length === 1 ? '1 line' : '{count} lines', { count: lines.length })),
        lines.map((line) => (
          <View key={line.id} style={atoms.line}>
            <AppText translate={false} style={atoms.fill}>
              {line.lineType === 'note' ? line.description : `${line.quantity} × ${line.description}`}
            </AppText>
            <AppText translate={false}>
              {line.lineType === 'note' ? '' : formatPeso(sumsOfLine(line).net)}
            </AppText>
          </View>
        )),
      )}
      {section(
        'Total',
        formatPeso(totals.grandTotal),
        <FactList
          facts={[
            ['Subtotal', formatPeso(totals.subtotal)],
            ['Discounts', totals.discountTotal > 0 ? `− ${formatPeso(totals.discountTotal)}` : undefined],
            ['VAT', taxMode === 'non_vat' ? undefined : `${formatPeso(totals.taxTotal)} (${taxRate}%)`],
            ['Total', formatPeso(totals.grandTotal)],
          ]}
        />,
      )}
      {section(
        'Terms',
        terms.paymentTerms ?? '',
        <FactList
          facts={[
            ['Valid until', terms.validUntil && shortDay(terms.validUntil)],
            namedTerm('Payment', terms.paymentTerms),
            namedTerm('Completion and delivery', terms.completionSchedule),
            namedTerm('Warranty', terms.warrantyNotes),
            ['Notes for the customer', terms.customerVisibleNotes],
          ]}
        />,
      )}
    </View>
  );
}

interface ConfirmProps {
  isConfirmed: boolean;
  onConfirm: (isConfirmed: boolean) => void;
}

/** The tick that the button beside it needs. */
export const ConfirmRow = ({ isConfirmed, onConfirm }: ConfirmProps) => (
  <Tappable
    role="checkbox"
    aria-checked={isConfirmed}
    onPress={() => onConfirm(!isConfirmed)}
    style={[styles.confirm, isConfirmed && atoms.chosen]}
  >
    <TickBox checked={isConfirmed} size={26} />
    <AppText style={[atoms.fill, atoms.bold]}>I have checked these details</AppText>
  </Tappable>
);

interface SectionProps {
  title: string;
  summary: string;
  expanded: boolean;
  onPress: () => void;
  children: ReactNode;
}

const ReviewConfirmationSection = ({ title, summary, expanded, onPress, children }: SectionProps) => (
  <View style={styles.section}>
    <Tappable aria-expanded={expanded} onPress={onPress} style={styles.sectionHead}>
      <AppText style={atoms.bold}>{title}</AppText>
      <AppText translate={false} muted numberOfLines={1} style={[atoms.fill, styles.summary]}>
        {expanded ? '' : summary}
      </AppText>
      {expanded ? (
        <ChevronUp size={18} color={colors.brand} />
      ) : (
        <ChevronDown size={18} color={colors.brand} />
      )}
    </Tappable>
    {expanded ? <View style={styles.sectionBody}>{children}</View> : null}
  </View>
);

const styles = StyleSheet.create({
  card: { borderRadius: radii.lg, overflow: 'hidden', ...cardSurface },
  section: { borderBottomWidth: 1, borderBottomColor: colors.border },
  sectionHead: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: spacing.md,
    minHeight: 50,
    paddingHorizontal: spacing.lg,
  },
  summary: { textAlign: 'right' },
  sectionBody: { gap: spacing.sm, paddingHorizontal: spacing.lg, paddingBottom: spacing.md },
  confirm: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: spacing.md,
    minHeight: 50,
    paddingHorizontal: spacing.lg,
    borderRadius: radii.lg,
    borderWidth: 2,
    borderColor: colors.borderStrong,
    backgroundColor: colors.surface,
  },
});
