import { View } from 'react-native';
import { DetailsDialog } from '@/apps/korvel/components/lists/DetailsDialog';
import { useCan } from '@/apps/korvel/components/session/useCan';
import { pushRoute } from '@/apps/korvel/components/shell/openRoute';
import type { ActivityEvent } from '@/apps/korvel/services/activity/activityEvent';
import { formatPeso } from '@/platform/values/money';
import { wholeTimeText } from '@/platform/values/timeTexts';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { KitButton } from '@/ui/kit/KitButton';
import { useStoredText } from '@/ui/language/useVisibleText';
import { FactList } from '@/ui/lists/FactList';

/** A reference that says nothing to people, while "PO-20261224-0007" does. The entry names what it is about. */
const IS_ID = /[:_]|[0-9a-f]{8}-[0-9a-f]{4}-|-\d{13}-/i;

/** All that is known of one thing that happened. */
export function ActivityDetails({ event, onClose }: { event: ActivityEvent; onClose: () => void }) {
  const told = useStoredText();
  const { title, description, typed, createdAt, sourceId, meta = {} } = event;
  const facts: Array<[label: string, value: string | undefined]> = [
    ['Date / Time', wholeTimeText(createdAt)],
    ['Receipt No.', meta.receiptNo],
    ['Transaction', meta.transactionNumber],
    ['Amount', meta.amount === undefined ? undefined : formatPeso(meta.amount)],
    ['Items', meta.itemCount === undefined ? undefined : String(meta.itemCount)],
    ['Payment', meta.paymentMethod],
    ['Reason', meta.reason && told(meta.reason)],
    ['Authorized By', meta.authorizedBy && told(meta.authorizedBy)],
    ['Device', meta.device],
    ['Reference', sourceId && IS_ID.test(sourceId) ? undefined : sourceId],
  ];
  const maySeeReceipts = useCan('transactions.view');
  const receipt = maySeeReceipts && meta.receiptNo;
  return (
    <DetailsDialog title={told(title)} onClose={onClose}>
      <AppText translate={false}>{told(description, typed)}</AppText>
      <View style={atoms.gapSm}>
        <FactList facts={facts} />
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
    </DetailsDialog>
  );
}
