import { useEffect, useEffectEvent, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { ScanButton } from '@/apps/korvel/components/devices/ScanButton';
import { PanelFrame } from '@/apps/korvel/components/pos/completion/PanelFrame';
import { usePosLocalState } from '@/apps/korvel/components/pos/usePosLocalState';
import { UserFacingErrorCard } from '@/apps/korvel/components/shell/UserFacingErrorCard';
import type { SalePlace } from '@/apps/korvel/offline/pos/types';
import type { SaleTransaction } from '@/apps/korvel/offline/sales/types';
import type { PosCart } from '@/apps/korvel/services/pos/cart/posCart';
import { type CounterClaim, giveReward, lookUpClaim } from '@/apps/korvel/services/pos/rewards/counterClaim';
import { claimEarnedReward, memberOfPass } from '@/apps/korvel/services/pos/rewards/earnedRewards';
import { addRewardToSale } from '@/apps/korvel/services/pos/rewards/rewardOnSale';
import { passTokenOf } from '@/apps/korvel/services/pos/scannedCode';
import {
  classifyUserFacingError,
  type UserFacingError,
} from '@/apps/korvel/services/support/userFacingErrors';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { TextField } from '@/ui/forms/TextField';
import { KitButton } from '@/ui/kit/KitButton';
import { colors, fontWeight, radii, spacing } from '@/ui/tokens';
import { useAction } from '@/ui/useAction';
import { EarnedRewards } from './EarnedRewards';

interface ClaimPanelProps {
  cart: PosCart;
  place: SalePlace;
  /** The code as it was scanned: of a reward, or of a customer's card. */
  code?: string;
  onGiven: (sale: SaleTransaction) => void;
  onClose: () => void;
}

/**
 * A customer shows a code, or their card: what it is worth, and then it is used up, with the sale in the cart or by
 * itself.
 */
export function ClaimPanel({ cart, place, code = '', onGiven, onClose }: ClaimPanelProps) {
  const { cart: lines, customerId, customerName = '' } = usePosLocalState(cart);
  const [typed, setTyped] = useState(code);
  const [found, setFound] = useState<CounterClaim>();
  const [error, setError] = useState<UserFacingError>();
  const { action, act } = useAction<'check' | 'claim' | 'add' | 'give'>();
  const hasSale = lines.length > 0;

  const attempt = (
    name: 'check' | 'claim' | 'add' | 'give',
    title: string,
    work: () => Promise<unknown>,
    recommendedAction?: string,
  ) => {
    setError(undefined);
    return act(name, () =>
      work().catch((failure: unknown) =>
        setError({
          ...classifyUserFacingError(failure, title),
          ...(recommendedAction && { recommendedAction }),
        }),
      ),
    );
  };
  const check = (text: string) =>
    passTokenOf(text)
      ? attempt('check', 'The customer card could not be checked.', async () => {
          cart.setCustomer(await memberOfPass(place, text));
          setTyped('');
        })
      : attempt('check', 'This reward could not be checked', async () => setFound(await lookUpClaim(text)));
  const add = ({ claim, customer }: CounterClaim) =>
    attempt('add', 'Reward not applied', async () => {
      await addRewardToSale(cart, claim, place);
      // The customer earns points for the rest of the sale.
      if (!customerId) cart.setCustomer(customer);
      onClose();
    });
  const give = (claim: CounterClaim) =>
    attempt(
      'give',
      'Reward was not claimed',
      async () => onGiven(await giveReward(claim, place)),
      'Check the connection, and tap Claim again. The code cannot be used up twice.',
    );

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
          <>
            {hasSale ? (
              <KitButton
                label="Add to this sale"
                busy={action === 'add'}
                disabled={action !== null}
                onPress={() => add(found)}
                style={styles.claim}
              />
            ) : null}
            {found.needsSale ? null : (
              <KitButton
                label="Claim"
                tone={hasSale ? 'secondary' : 'primary'}
                busy={action === 'give'}
                disabled={action !== null}
                onPress={() => give(found)}
                style={styles.claim}
              />
            )}
          </>
        ) : (
          <KitButton
            label="Look up"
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
        label="Reward code or customer card"
        placeholder="Scan QR or enter customer pass link"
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
          <AppText translate={false}>{found.customer.customerName}</AppText>
          {found.needsSale && !hasSale ? (
            <AppText muted style={atoms.centered}>
              Put the goods into the cart first: this comes off their bill.
            </AppText>
          ) : null}
        </View>
      ) : (
        <>
          <ScanButton tone="secondary" onCode={check} />
          <AppText muted>The claim is checked first and is not used up until you press Claim.</AppText>
          {customerId ? null : (
            <AppText muted>
              Scan the customer's 3-in-1 card QR to check Points, Punch, and Membership rewards.
            </AppText>
          )}
          {customerId ? (
            <EarnedRewards
              scope={place}
              customer={{ id: customerId, customerName }}
              busy={action !== null}
              onClaim={(reward) =>
                attempt('claim', 'Reward not applied', async () =>
                  setFound(await claimEarnedReward(place, reward)),
                )
              }
            />
          ) : null}
        </>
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
