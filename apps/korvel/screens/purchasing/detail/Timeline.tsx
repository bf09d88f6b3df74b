import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import type { PurchaseOrder, PurchaseOrderTimelineEntry } from '@/apps/korvel/offline/purchasing/types';
import { PURCHASE_ORDER_EVENT_LABELS } from '@/apps/korvel/screens/purchasing/orders/orderLook';
import { nearTimeText } from '@/platform/values/timeTexts';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { KitButton } from '@/ui/kit/KitButton';
import { colors, fontWeight, radii, spacing } from '@/ui/tokens';

type Status = PurchaseOrderTimelineEntry['status'];

/** The way of an order, as far as it has come: of each step the last time. */
function stepsOf({ status }: PurchaseOrder, entries: readonly PurchaseOrderTimelineEntry[]) {
  const lastOf = (wanted: Status) => entries.findLast((entry) => entry.status === wanted);
  const way: Status[] = ['created', 'sent', 'partially_received', 'received'];
  const isOver = status === 'received' || status === 'closed';
  return way.flatMap((step) => {
    const entry = lastOf(step);
    // A step that was skipped needs no place once the order is further.
    if (!entry && (isOver || step === 'partially_received')) return [];
    return [{ step, at: entry?.at }];
  });
}

/** Two people confirmed the same delivery, or paid for it: each has to know of the other. */
export function DoneTwice({ entries }: Pick<TimelineProps, 'entries'>) {
  const entry = entries.findLast(({ repeated }) => repeated);
  if (!entry) return null;
  return (
    <View role="status" style={styles.notice}>
      <AppText>{entry.repeated}</AppText>
      <AppText muted translate="dates" style={styles.time}>
        {[nearTimeText(entry.at), entry.by].filter(Boolean).join(' · ')}
      </AppText>
    </View>
  );
}

interface TimelineProps {
  po: PurchaseOrder;
  entries: readonly PurchaseOrderTimelineEntry[];
}

export function Timeline({ po, entries }: TimelineProps) {
  const [isOpen, setOpen] = useState(false);
  const steps = stepsOf(po, entries);
  const next = steps.find(({ at }) => !at)?.step;
  return (
    <View style={styles.all}>
      <View style={atoms.rowMd}>
        {steps.map(({ step, at }) => (
          <View key={step} style={atoms.words}>
            <View style={[styles.bar, at !== undefined && styles.done]} />
            <AppText numberOfLines={3} style={[styles.label, !at && atoms.muted]}>
              {PURCHASE_ORDER_EVENT_LABELS[step]}
            </AppText>
            <AppText muted translate={at ? 'dates' : true} style={styles.time}>
              {at ? nearTimeText(at) : step === next ? 'next' : ''}
            </AppText>
          </View>
        ))}
      </View>
      {isOpen
        ? [...entries].reverse().map(({ id, status, at, by, note }) => (
            <View key={id} style={styles.entry}>
              <AppText style={atoms.semibold}>{PURCHASE_ORDER_EVENT_LABELS[status]}</AppText>
              <AppText translate={status !== 'note_added' || note.includes('.')}>{note}</AppText>
              <AppText muted translate="dates" style={styles.time}>
                {[nearTimeText(at), by].filter(Boolean).join(' · ')}
              </AppText>
            </View>
          ))
        : null}
      <KitButton
        compact
        tone="quiet"
        label={isOpen ? 'Hide history' : 'Show history'}
        onPress={() => setOpen(!isOpen)}
        style={styles.toggle}
      />
    </View>
  );
}

const styles = StyleSheet.create({
  all: { gap: spacing.sm, paddingVertical: spacing.md },
  notice: {
    gap: 2,
    marginTop: spacing.md,
    padding: spacing.md,
    borderRadius: radii.md,
    backgroundColor: '#EAF1FF',
  },
  bar: { height: 4, marginBottom: 4, borderRadius: radii.pill, backgroundColor: '#DDE6E4' },
  done: { backgroundColor: '#2F9E5B' },
  label: { fontSize: 12, lineHeight: 16, fontWeight: fontWeight.semibold },
  time: { fontSize: 11 },
  entry: { gap: 2, paddingVertical: spacing.sm, borderBottomWidth: 1, borderBottomColor: colors.border },
  toggle: { alignSelf: 'flex-start', marginLeft: -spacing.lg },
});
