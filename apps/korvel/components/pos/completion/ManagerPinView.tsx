import { StyleSheet, View } from 'react-native';
import { useVerifiedKorvelSession } from '@/apps/korvel/components/session/KorvelAccessProvider';
import { useCan } from '@/apps/korvel/components/session/useCan';
import { LockBadge } from '@/apps/korvel/components/settings/LockBadge';
import { PinPad } from '@/apps/korvel/components/settings/PinPad';
import { usePinEntry } from '@/apps/korvel/components/settings/usePinEntry';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import type { SaleTransaction } from '@/apps/korvel/offline/sales/records';
import { ownerProofWithoutPin } from '@/apps/korvel/services/settings/ownerOverride';
import { voidAuditService } from '@/apps/korvel/services/settings/voidAuditService';
import { hasVoidPin, verifyVoidPin } from '@/apps/korvel/services/settings/voidPinService';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { KitButton } from '@/ui/kit/KitButton';
import { colors, fontWeight, radii, spacing } from '@/ui/tokens';
import { OwnerOverride } from './OwnerOverride';
import { PanelFrame } from './PanelFrame';

interface ManagerPinViewProps {
  sale: SaleTransaction;
  reason: string;
  isVoiding: boolean;
  /** Told who allowed it, in the words that stay with the sale. */
  onAuthorized: (authorizedBy: string) => Promise<unknown>;
  onBack: () => void;
}

export function ManagerPinView({ sale, reason, isVoiding, onAuthorized, onBack }: ManagerPinViewProps) {
  const { value: asked } = useLoaded({
    of: sale.id,
    load: async () => ({ pin: await hasVoidPin(), proof: await ownerProofWithoutPin() }),
  });
  const entry = usePinEntry({
    verify: async (pin) => (await verifyVoidPin(pin)).authorized,
    onAuthorized: () => onAuthorized('Manager PIN'),
    onWrong: () => {
      voidAuditService.recordFailedAttempt(sale.id, sale.transactionNumber).catch(() => undefined);
    },
  });
  // Of the person who is signed in for certain: whoever uses the Cashier View is not the owner either.
  const role = useVerifiedKorvelSession()?.role;
  const isOwner = useCan('settings.manage') && role === 'owner';

  function back() {
    entry.clear();
    onBack();
  }

  return (
    <PanelFrame footer={<KitButton tone="secondary" label="Back to Void Form" onPress={back} />}>
      <View style={styles.head}>
        <LockBadge />
        <AppText variant="title">Manager Authorization</AppText>
        <AppText muted style={atoms.centered}>
          Ask your owner or manager to enter their void PIN to authorize this transaction reversal.
        </AppText>
      </View>
      <View style={styles.reason}>
        <AppText muted variant="caption">
          Void reason
        </AppText>
        <AppText numberOfLines={2} style={atoms.semibold}>
          {reason}
        </AppText>
      </View>
      {asked === undefined ? (
        <AppText muted style={atoms.centered}>
          Checking PIN configuration…
        </AppText>
      ) : asked.pin ? (
        <PinPad takesFocus entry={entry} prompt="Enter manager PIN" />
      ) : (
        <View style={styles.notice}>
          <AppText style={styles.noticeTitle}>No void PIN configured</AppText>
          {isOwner && asked.proof ? (
            <OwnerOverride
              proof={asked.proof}
              isVoiding={isVoiding}
              onAuthorized={() => onAuthorized('No PIN set — owner override')}
            />
          ) : (
            <AppText>
              Only the owner can void now. For staff, the owner sets a PIN under Roles → Cashier View.
            </AppText>
          )}
        </View>
      )}
    </PanelFrame>
  );
}

const styles = StyleSheet.create({
  head: { alignItems: 'center', gap: spacing.xs },
  reason: { padding: spacing.md, borderRadius: radii.md, backgroundColor: colors.neutralSoft },
  notice: {
    gap: spacing.sm,
    padding: spacing.md,
    borderRadius: radii.md,
    backgroundColor: colors.warningSoft,
  },
  noticeTitle: { color: colors.warning, fontWeight: fontWeight.bold },
});
