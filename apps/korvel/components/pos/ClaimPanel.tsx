import { useEffect, useEffectEvent, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { PanelFrame } from '@/apps/korvel/components/pos/completion/PanelFrame';
import { UserFacingErrorCard } from '@/apps/korvel/components/shell/UserFacingErrorCard';
import type { SaleTransaction } from '@/apps/korvel/offline/sales/records';
import { type CounterClaim, giveReward, lookUpClaim } from '@/apps/korvel/services/pos/counterClaim';
import type { SalePlace } from '@/apps/korvel/services/pos/counterSale';
import {
  classifyUserFacingError,
  type UserFacingError,
} from '@/apps/korvel/services/support/userFacingErrors';
import { AppText } from '@/ui/AppText';
import { TextField } from '@/ui/forms/TextField';
import { KitButton } from '@/ui/kit/KitButton';
import { colors, fontWeight, radii, spacing } from '@/ui/tokens';
import { useAction } from '@/ui/useAction';

interface ClaimPanelProps {
  place: SalePlace;
  /** As it was scanned. */
  code?: string;
  onGiven: (sale: SaleTransaction) => void;
  onClose: () => void;
}

/** A customer shows a code: what it is worth, and then it is used up. The sale in the cart waits as it is. */
export function ClaimPanel({ place, code = '', onGiven, onClose }: ClaimPanelProps) {
  const [typed, setTyped] = useState(code);
  const [found, setFound] = useState<CounterClaim>();
  const [error, setError] = useState<UserFacingError>();
  const { action, act } = useAction<'check' | 'give'>();

  const attempt = (name: 'check' | 'give', title: string, work: () => Promise<unknown>) => {
    setError(undefined);
    return act(name, () =>
      work().catch((failure: unknown) => setError(classifyUserFacingError(failure, title))),
    );
  };
  const check = (text: string) =>
    attempt('check', 'This reward could not be checked', async () => setFound(await lookUpClaim(text)));
  const give = (claim: CounterClaim) =>
    attempt('give', 'Reward was not claimed', async () => onGiven(await giveReward(claim, place)));

  const checkScanned = useEffectEvent(() => {
    if (!code) return;
    setTyped(code);
    setFound(undefined);
    void check(code);
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: each scanned code is looked up once
  useEffect(() => checkScanned(), [code]);

  return (
    <PanelFrame
      title="Claim Rewards"
      onClose={onClose}
      footer={
        found ? (
          <KitButton
            label="Claim"
            busy={action === 'give'}
            onPress={() => give(found)}
            style={styles.claim}
          />
        ) : (
          <KitButton
            label="Check"
            busy={action === 'check'}
            disabled={!typed.trim()}
            onPress={() => check(typed)}
            style={styles.claim}
          />
        )
      }
    >
      {error ? <UserFacingErrorCard {...error} onDismiss={() => setError(undefined)} /> : null}
      <TextField
        label="Reward code"
        placeholder="VAL-…"
        autoCapitalize="characters"
        autoCorrect={false}
        value={typed}
        onChangeText={(text) => {
          setTyped(text);
          setFound(undefined);
        }}
        onSubmitEditing={() => check(typed)}
      />
      {found ? (
        <View style={styles.found}>
          <AppText translate={false} style={styles.reward}>
            {found.claim.rewardName}
          </AppText>
          <AppText translate={false}>{found.customerName}</AppText>
        </View>
      ) : (
        <AppText muted>The claim is checked first and is not used up until you press Claim.</AppText>
      )}
    </PanelFrame>
  );
}

const styles = StyleSheet.create({
  claim: { minHeight: 56 },
  found: {
    alignItems: 'center',
    gap: spacing.xs,
    padding: spacing.lg,
    borderRadius: radii.md,
    backgroundColor: colors.accentSoft,
  },
  reward: { fontSize: 20, lineHeight: 26, fontWeight: fontWeight.bold, textAlign: 'center' },
});
