import { StyleSheet, View } from 'react-native';
import { PanelFrame } from '@/apps/korvel/components/pos/completion/PanelFrame';
import { pushRoute } from '@/apps/korvel/components/shell/openRoute';
import type { ActivityEvent } from '@/apps/korvel/services/activity/activityEvent';
import { philippineMinute } from '@/platform/values/businessDate';
import { formatPeso } from '@/platform/values/money';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { KitButton } from '@/ui/kit/KitButton';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { ModalLayer } from '@/ui/ModalLayer';
import { colors, radii, spacing } from '@/ui/tokens';

/** All that is known of one thing that happened. */
export function ActivityDetails({ event, onClose }: { event: ActivityEvent; onClose: () => void }) {
  const say = useVisibleText();
  const { title, description, createdAt, sourceId, meta = {} } = event;
  const facts: Array<[label: string, value: string | undefined]> = [
    ['Date / Time', philippineMinute(createdAt)],
    ['Receipt No.', meta.receiptNo],
    ['Transaction', meta.transactionNumber],
    ['Amount', meta.amount === undefined ? undefined : formatPeso(meta.amount)],
    ['Items', meta.itemCount === undefined ? undefined : String(meta.itemCount)],
    ['Payment', meta.paymentMethod],
    ['Reason', meta.reason],
    ['Authorized By', meta.authorizedBy],
    ['Reference', sourceId],
  ];
  const receipt = meta.receiptNo;
  return (
    <ModalLayer
      visible
      onClose={onClose}
      name={say(title)}
      closeName="Close details"
      style={styles.card}
      stageStyle={styles.stage}
    >
      <PanelFrame title={title} onClose={onClose}>
        <AppText translate={false}>{description}</AppText>
        <View>
          {facts.map(([label, value]) =>
            value ? (
              <View key={label} style={styles.fact}>
                <AppText muted style={styles.label}>
                  {label}
                </AppText>
                <AppText translate={false} selectable style={[atoms.fill, atoms.semibold]}>
                  {value}
                </AppText>
              </View>
            ) : null,
          )}
        </View>
        {receipt ? (
          <KitButton
            tone="secondary"
            label="Open the receipt"
            onPress={() => {
              onClose();
              void pushRoute(`/korvel/transactions?receipt=${encodeURIComponent(receipt)}`);
            }}
          />
        ) : null}
      </PanelFrame>
    </ModalLayer>
  );
}

const styles = StyleSheet.create({
  stage: { justifyContent: 'center', alignItems: 'center', padding: spacing.lg },
  card: {
    width: '100%',
    maxWidth: 460,
    maxHeight: '92%',
    borderRadius: radii.xl,
    backgroundColor: colors.surface,
    overflow: 'hidden',
  },
  fact: { flexDirection: 'row', gap: spacing.md, paddingVertical: 5 },
  label: { width: 112 },
});
