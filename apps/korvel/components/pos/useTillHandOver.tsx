import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useCashierViewSwitch } from '@/apps/korvel/components/employees/useCashierViewSwitch';
import { useCan } from '@/apps/korvel/components/session/useCan';
import { OwnerPinForm } from '@/apps/korvel/components/settings/OwnerPinForm';
import { hasVoidPin } from '@/apps/korvel/services/settings/voidPinService';
import { AppText } from '@/ui/AppText';
import { CheckRow } from '@/ui/forms/CheckRow';
import { colors, radii, spacing } from '@/ui/tokens';

/**
 * Hands the till over for an owner who stays signed in while somebody else sells. Whoever stands at the till
 * next is not the owner: from then on what is reserved takes a PIN, which is the owner's to choose.
 */
export function useTillHandOver() {
  const view = useCashierViewSwitch();
  const isOwner = useCan('settings.manage');
  // What was chosen stands until the till is somebody else's: the card is still open meanwhile.
  const isOwnersView = view.isChanging || (isOwner && view.isOwnerDevice && !view.active);
  const [hidesOwnScreens, setHidesOwnScreens] = useState(true);
  const [waiting, setWaiting] = useState<{ finish: () => Promise<unknown> }>();

  return {
    isOwnersView,
    isHandingOver: view.isChanging,
    hidesOwnScreens: isOwnersView && hidesOwnScreens,
    /** Finishes at once, or after the owner's PIN. */
    async handOver(finish: () => Promise<unknown>) {
      if (isOwnersView && hidesOwnScreens) view.handOver(finish);
      else if (isOwnersView && !(await hasVoidPin())) setWaiting({ finish });
      else await finish();
    },
    /** Asks what becomes of the owner's own screens. */
    choice: isOwnersView ? (
      <View style={styles.choice}>
        <CheckRow
          label="Hide my owner-only screens"
          checked={hidesOwnScreens}
          onChange={setHidesOwnScreens}
        />
        <AppText muted variant="caption">
          {hidesOwnScreens
            ? 'The till stays in Cashier View until you enter the Owner PIN.'
            : 'Only the name on receipts changes: whoever stands here can do all that you can.'}
        </AppText>
      </View>
    ) : (
      <AppText muted variant="caption">
        Only the name on receipts changes.
      </AppText>
    ),
    prompt: waiting ? (
      <OwnerPinForm
        hint="From now on voids ask for it. Only you should know it."
        onClose={() => setWaiting(undefined)}
        onSaved={() => {
          setWaiting(undefined);
          void waiting.finish();
        }}
      />
    ) : (
      view.prompt
    ),
  };
}

const styles = StyleSheet.create({
  choice: { gap: 2, padding: spacing.md, borderRadius: radii.md, backgroundColor: colors.neutralSoft },
});
