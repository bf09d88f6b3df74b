import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { EditorSection } from '@/apps/korvel/components/catalog/editor/EditorSection';
import { UserFacingErrorCard } from '@/apps/korvel/components/shell/UserFacingErrorCard';
import type {
  InventoryTransfer,
  TransferResolution,
} from '@/apps/korvel/offline/inventory/transfers/records';
import { statusOf } from '@/apps/korvel/offline/inventory/transfers/transferStatus';
import { inventoryTransferService } from '@/apps/korvel/services/inventory/transfers/inventoryTransferService';
import {
  classifyUserFacingError,
  type UserFacingError,
} from '@/apps/korvel/services/support/userFacingErrors';
import { AdaptiveOptionSelector } from '@/ui/forms/AdaptiveOptionSelector';
import { TextField } from '@/ui/forms/TextField';
import { KitButton } from '@/ui/kit/KitButton';
import { spacing } from '@/ui/tokens';
import { useAction } from '@/ui/useAction';

const resolutions: ReadonlyArray<{ key: TransferResolution; label: string }> = [
  { key: 'match', label: 'Accept it as it is' },
  { key: 'resend', label: 'The rest is sent again' },
  { key: 'recall', label: 'The goods come back' },
  { key: 'pull_out', label: 'Expired goods come back' },
];

interface ResolveTransferProps {
  transfer: InventoryTransfer;
  /** Whoever may take goods off the receiving branch's shelf. */
  mayReturn: boolean;
}

/** How a sender closes a transfer that did not end as it was meant to. */
export function ResolveTransfer({ transfer, mayReturn }: ResolveTransferProps) {
  const [resolution, setResolution] = useState<TransferResolution>(
    statusOf(transfer) === 'received_match' ? 'match' : 'resend',
  );
  const [comment, setComment] = useState('');
  const [failure, setFailure] = useState<UserFacingError | null>(null);
  const { action, act } = useAction<'resolve'>();
  const resolve = () =>
    act('resolve', async () => {
      setFailure(null);
      await inventoryTransferService
        .resolve(transfer.id, resolution, comment)
        .catch((error) => setFailure(classifyUserFacingError(error, 'The transfer could not be closed.')));
    });
  return (
    <EditorSection title="Close this transfer" description="When goods are missing, or come back">
      {failure ? <UserFacingErrorCard {...failure} onDismiss={() => setFailure(null)} /> : null}
      <AdaptiveOptionSelector
        accessibilityLabel="What happens"
        options={resolutions.filter(({ key }) => mayReturn || key === 'match' || key === 'resend')}
        selectedKey={resolution}
        onSelect={(key) => setResolution(key as TransferResolution)}
        minWidth={0}
      />
      <TextField
        label="Reason"
        placeholder={resolution === 'match' ? 'Optional' : 'Why'}
        value={comment}
        onChangeText={setComment}
      />
      <View style={styles.end}>
        <KitButton compact label="Close transfer" busy={action !== null} onPress={resolve} />
      </View>
    </EditorSection>
  );
}

const styles = StyleSheet.create({ end: { alignItems: 'flex-end', gap: spacing.sm } });
