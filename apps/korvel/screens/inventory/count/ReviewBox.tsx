import { useState } from 'react';
import { View } from 'react-native';
import { type ListedCount, stockCountService } from '@/apps/korvel/services/inventory/stockCountService';
import { sanitizeError } from '@/apps/korvel/services/support/userFacingErrors';
import { notify } from '@/platform/device/dialogs';
import { TextField } from '@/ui/forms/TextField';
import { KitButton } from '@/ui/kit/KitButton';
import { KitSectionCard } from '@/ui/kit/KitSectionCard';
import { colors, spacing } from '@/ui/tokens';
import { useAction } from '@/ui/useAction';

/** The owner's decision on a count. */
export function ReviewBox({ count }: { count: ListedCount }) {
  const [note, setNote] = useState('');
  const { action, act } = useAction<'approve' | 'reject'>();
  const [isAsked, setIsAsked] = useState(false);
  const decide = (choice: 'approve' | 'reject') =>
    act(choice, async () => {
      // Somebody who counted reads why it was not taken.
      const lacksReason = choice === 'reject' && !note.trim();
      setIsAsked(lacksReason);
      if (lacksReason) return;
      await stockCountService[choice](count, count.id, note).catch((error: unknown) =>
        notify('Nothing was changed', sanitizeError(error)),
      );
    });
  return (
    <KitSectionCard>
      <View style={{ gap: spacing.md }}>
        <TextField
          label="Review note or rejection reason"
          value={note}
          onChangeText={setNote}
          error={isAsked && !note.trim() ? 'Enter a review reason before rejecting.' : undefined}
        />
        <View style={{ flexDirection: 'row', gap: spacing.sm }}>
          {/* The rest of it was applied. */}
          {count.lateItems ? null : (
            <KitButton
              tone="secondary"
              accent={colors.danger}
              label="Reject"
              busy={action === 'reject'}
              onPress={() => decide('reject')}
              style={{ flex: 1 }}
            />
          )}
          <KitButton
            label="Approve & Apply"
            busy={action === 'approve'}
            onPress={() => decide('approve')}
            style={{ flex: 2 }}
          />
        </View>
      </View>
    </KitSectionCard>
  );
}
