/*
 * Takes a reward code that is typed or scanned, looks up its claim, asks whether to give the
 * reward, and redeems it. Before redeeming, it remembers the claim and the balance. If that call
 * fails, the same code can be tried again without a new lookup, question or balance. Success
 * clears both the memory and the field.
 */
import { useRef, useState } from 'react';
import { type TextInput, View } from 'react-native';
import { ScanButton } from '@/apps/korvel/components/devices/ScanButton';
import { sayFailure } from '@/apps/korvel/components/forms/sayFailure';
import { useBusinessWorkspace } from '@/apps/korvel/components/workspace/BusinessWorkspaceProvider';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { loyaltyService } from '@/apps/korvel/services/customers/loyaltyService';
import { type CounterClaim, giveReward, lookUpClaim } from '@/apps/korvel/services/pos/rewards/counterClaim';
import { UserActionError } from '@/apps/korvel/services/support/userFacingErrors';
import { notify, showDialog } from '@/platform/device/dialogs';
import { fillText, joined } from '@/platform/values/filledText';
import { atoms } from '@/ui/atoms';
import { TextField } from '@/ui/forms/TextField';
import { KitButton } from '@/ui/kit/KitButton';
import { KitSectionCard } from '@/ui/kit/KitSectionCard';
import { useAction } from '@/ui/useAction';

/**
 * Resolves to true only for "Give it out"; cancelling and dismissing both count as no. A claim
 * that requires nothing gets a wording without points.
 */
function askFor({ claim, customer: { customerName: name } }: CounterClaim): Promise<boolean> {
  const isFree = claim.requirement === 0;
  return showDialog({
    title: fillText('Give {reward}?', { reward: claim.rewardName }),
    message: fillText(
      isFree
        ? 'To {name}, as a member. The code works once.'
        : 'To {name}, for {points} points or stamps. The code works once.',
      { name, points: claim.requirement },
    ),
    choices: [
      { label: 'Cancel', value: false, style: 'cancel' },
      { label: 'Give it out', value: true },
    ],
    dismissValue: false,
  });
}

/** A customer shows a code: what it is worth, and then it is used up. */
export function ClaimDesk({ branch }: { branch: BranchScope }) {
  const { vertical } = useBusinessWorkspace();
  const field = useRef<TextInput>(null);
  const [code, setCode] = useState('');
  /** Whether it was taken, nobody has answered yet: it is asked for again as it was. */
  const [open, setOpen] = useState<{ code: string; found: CounterClaim; balance: number } | null>(null);
  const { action, act } = useAction<'claim'>(sayFailure('Claim not redeemed'));
  // Scans and typed codes both come through here. A scanned code is not put into the field, so it
  // has to arrive as an argument.
  const take = (text: string) =>
    act('claim', async () => {
      // An empty code is no failure: the cursor goes to the field and nothing is looked up.
      if (!text.trim()) return field.current?.focus();
      // The text must be exactly the same. Any other code is looked up afresh and asked about.
      const isRepeated = open?.code === text;
      const found = isRepeated ? open.found : await lookUpClaim(text);
      // Stands before the question and before anything is remembered, so a reward that needs a
      // sale is neither offered nor kept for a second try.
      if (found.needsSale) {
        throw new UserActionError(
          'This comes off a bill: scan the code at the till, with the goods in the cart.',
        );
      }
      if (!isRepeated && !(await askFor(found))) return;
      const { rewardName, customerId, requirement, programType } = found.claim;
      // Asked again, its points may be off the balance already.
      const { balance } = isRepeated ? open : await loyaltyService.getBalance(branch.businessId, customerId);
      // Must come before the redeeming. If giveReward throws, the lines below are skipped and this
      // is what the next try starts from.
      setOpen({ code: text, found, balance });
      await giveReward(found, { ...branch, businessVertical: vertical.id });
      setOpen(null);
      setCode('');
      // Worked out from the balance before redeeming: 50 less 20 gives 30. It is not allowed to
      // fall below zero, and it is left out of the message for punch cards and for rewards that
      // cost nothing.
      const left = Math.max(0, balance - requirement);
      await notify(
        'Reward redeemed',
        joined(
          rewardName,
          requirement > 0 &&
            programType !== 'punch' &&
            fillText('{count} points remaining.', { count: left }),
          'This QR cannot be used again.',
        ),
      );
    });
  return (
    <KitSectionCard title="Reward code">
      <View style={atoms.row}>
        <View style={atoms.fill}>
          <TextField
            ref={field}
            aria-label="Reward code"
            placeholder="VAL-…"
            autoCapitalize="characters"
            autoCorrect={false}
            value={code}
            onChangeText={setCode}
            onSubmitEditing={() => take(code)}
          />
        </View>
        <ScanButton tone="secondary" onCode={take} />
        <KitButton label="Look up" busy={action !== null} onPress={() => take(code)} />
      </View>
    </KitSectionCard>
  );
}
