import { StyleSheet, View } from 'react-native';
import type {
  InventoryTransfer,
  InventoryTransferEvent,
} from '@/apps/korvel/offline/inventory/transfers/types';
import { transferTime } from '@/apps/korvel/services/inventory/transfers/transferWords';
import { notify } from '@/platform/device/dialogs';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { TextField } from '@/ui/forms/TextField';
import { KitButton } from '@/ui/kit/KitButton';
import { colors, radii, spacing } from '@/ui/tokens';
import { useAction } from '@/ui/useAction';

interface TransferTalkProps {
  transfer: InventoryTransfer;
  branchId: string;
  message: string;
  onMessage: (message: string) => void;
  onPost: () => Promise<void>;
  mayWrite: boolean;
}

/** Shows what has happened to a transfer, and what people of both branches say about it. */
export function TransferTalk({
  transfer,
  branchId,
  message,
  onMessage,
  onPost,
  mayWrite,
}: TransferTalkProps) {
  const { action, act } = useAction<'post'>();
  const post = () =>
    act('post', () =>
      onPost().catch((error: Error) => notify('Comment could not be posted.', error.message)),
    );
  return (
    <View style={styles.column}>
      <AppText role="heading" style={atoms.bold}>
        History and comments
      </AppText>
      {transfer.history.map((event) => (
        <Entry key={event.id} event={event} transfer={transfer} isOwn={event.branchId === branchId} />
      ))}
      {mayWrite ? (
        <View style={atoms.line}>
          <View style={atoms.grow}>
            <TextField
              aria-label="Comment"
              placeholder={transfer.targetBranchId ? 'Write to the other branch' : 'Add a note'}
              value={message}
              onChangeText={onMessage}
              onSubmitEditing={post}
            />
          </View>
          <KitButton
            compact
            tone="secondary"
            label="Post"
            busy={action !== null}
            disabled={!message.trim()}
            onPress={post}
          />
        </View>
      ) : null}
    </View>
  );
}

interface EntryProps {
  event: InventoryTransferEvent;
  transfer: InventoryTransfer;
  isOwn: boolean;
}

function Entry({ event, transfer, isOwn }: EntryProps) {
  const { authorName, comment, branchId, at } = event;
  if (!authorName) {
    return (
      <View style={styles.event}>
        <AppText muted variant="caption">
          {transferTime(at)}
        </AppText>
        {/* The notes of the first stand at the top already. */}
        {event === transfer.history[0] ? (
          <AppText muted>{event.type === 'request_sent' ? 'Requested' : 'Sent'}</AppText>
        ) : (
          <AppText muted>{comment}</AppText>
        )}
      </View>
    );
  }
  return (
    <View style={[styles.bubble, isOwn && styles.own]}>
      <View style={atoms.lineWrap}>
        <AppText translate={false} style={atoms.semibold}>
          {authorName}
        </AppText>
        <AppText muted variant="caption">
          {branchId === transfer.sourceBranchId ? 'SENDER' : 'RECEIVER'}
        </AppText>
        <AppText muted variant="caption">
          {transferTime(at)}
        </AppText>
      </View>
      <AppText translate={false}>{comment}</AppText>
    </View>
  );
}

const styles = StyleSheet.create({
  column: { gap: spacing.sm, paddingTop: spacing.sm },
  event: { gap: 2, paddingLeft: spacing.md, borderLeftWidth: 2, borderLeftColor: colors.borderStrong },
  bubble: {
    alignSelf: 'flex-start',
    maxWidth: '88%',
    gap: 2,
    padding: spacing.md,
    borderRadius: radii.md,
    backgroundColor: colors.surfaceSubtle,
  },
  own: { alignSelf: 'flex-end', backgroundColor: colors.accentSoft },
});
