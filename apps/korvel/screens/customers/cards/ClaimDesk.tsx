import { useRef, useState } from 'react';
import { type TextInput, View } from 'react-native';
import { ScanButton } from '@/apps/korvel/components/devices/ScanButton';
import { sayFailure } from '@/apps/korvel/components/forms/sayFailure';
import type { RewardClaim } from '@/apps/korvel/offline/customers/loyaltyRecords';
import { customerService } from '@/apps/korvel/services/customers/customerService';
import { rewardProgramService } from '@/apps/korvel/services/customers/rewardProgramService';
import { notify, showDialog } from '@/platform/device/dialogs';
import { fillText } from '@/platform/values/filledText';
import { newUuid } from '@/platform/values/newUuid';
import { atoms } from '@/ui/atoms';
import { TextField } from '@/ui/forms/TextField';
import { KitButton } from '@/ui/kit/KitButton';
import { KitSectionCard } from '@/ui/kit/KitSectionCard';
import { useAction } from '@/ui/useAction';

async function askFor(claim: RewardClaim): Promise<boolean> {
  const customer = await customerService.getCustomer(claim.customerId);
  const isFree = claim.requirement === 0;
  return showDialog({
    title: fillText('Give {reward}?', { reward: claim.rewardName }),
    message: fillText(
      isFree
        ? 'To {name}, as a member. The code works once.'
        : 'To {name}, for {points} points or stamps. The code works once.',
      { name: customer?.customerName ?? 'Customer', points: claim.requirement },
    ),
    choices: [
      { label: 'Cancel', value: false, style: 'cancel' },
      { label: 'Give it out', value: true },
    ],
    dismissValue: false,
  });
}

/** A customer shows a code: what it is worth, and then it is used up. */
export function ClaimDesk() {
  const field = useRef<TextInput>(null);
  const [code, setCode] = useState('');
  /** Whether it was taken, nobody has answered yet: it is asked for again under the same name. */
  const [open, setOpen] = useState<{ code: string; transactionId: string } | null>(null);
  const { action, act } = useAction<'claim'>(sayFailure('This code was not taken'));
  const take = (text: string) =>
    act('claim', async () => {
      if (!text.trim()) return field.current?.focus();
      const asked = open?.code === text ? open : { code: text, transactionId: `desk-${newUuid()}` };
      if (asked !== open && !(await askFor(await rewardProgramService.previewClaim(text)))) return;
      setOpen(asked);
      const { rewardName } = await rewardProgramService.redeemClaim(text, asked);
      setOpen(null);
      setCode('');
      await notify('Reward given out', rewardName);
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
