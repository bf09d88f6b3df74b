import { useState } from 'react';
import { sayFailure } from '@/apps/korvel/components/forms/sayFailure';
import { useCan } from '@/apps/korvel/components/session/useCan';
import { OwnerPinPrompt } from '@/apps/korvel/components/settings/OwnerPinPrompt';
import { pushRoute } from '@/apps/korvel/components/shell/openRoute';
import { type GymMember, REFUSALS } from '@/apps/korvel/services/fitness/fitnessEntitlements';
import { checkIn, letIn, updateFitnessEntitlement } from '@/apps/korvel/services/fitness/gymDoor';
import { hasVoidPin } from '@/apps/korvel/services/settings/voidPinService';
import { confirm, notify } from '@/platform/device/dialogs';
import { fillText } from '@/platform/values/filledText';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { useAction } from '@/ui/useAction';
import { RenewForm } from './RenewForm';

const refOf = ({ businessId, branchId, id, cameAt }: GymMember) => ({
  businessId,
  branchId,
  entitlementId: id,
  isAgain: cameAt !== undefined,
});

export interface DoorAct {
  label: string;
  press: () => unknown;
}

/** Offers what can be done with whoever stands at the door, and asks what has to be asked first. */
export function useDoorActs() {
  const say = useVisibleText();
  const mayLetIn = useCan('membership.manage');
  const [asksPin, setAsksPin] = useState<GymMember>();
  const [renewed, setRenewed] = useState<GymMember>();
  const { action, act } = useAction<string>(sayFailure('Not checked in'));
  const { act: change } = useAction<'change'>(sayFailure('Not changed'));

  const enter = (member: GymMember) => act(member.id, () => checkIn(refOf(member)));

  const enterAgain = (member: GymMember) =>
    act(member.id, async () => {
      const name = member.customerName;
      const question = {
        title: fillText('{name} has come in today already', { name }),
        message: member.remainingUses === undefined ? undefined : 'Once more takes another use.',
        confirmLabel: 'Check in again',
      };
      if (await confirm(question)) await checkIn(refOf(member));
    });

  const enterAllTheSame = (member: GymMember) =>
    act(member.id, async () => {
      const why = member.refusal && REFUSALS[member.refusal];
      if (mayLetIn) {
        const title = fillText('Let {name} in all the same?', { name: member.customerName });
        if (await confirm({ title, message: why, confirmLabel: 'Let in' })) await letIn(refOf(member));
      } else if (await hasVoidPin()) setAsksPin(member);
      else {
        await notify(
          'Only the owner can let them in',
          'For staff, the owner sets a PIN under Roles → Cashier View.',
        );
      }
    });

  const turn = (member: GymMember, next: 'freeze' | 'resume') =>
    change('change', async () => {
      const name = member.customerName;
      const question =
        next === 'freeze'
          ? { title: fillText('Freeze what {name} has?', { name }), confirmLabel: 'Freeze' }
          : { title: fillText('Resume what {name} has?', { name }), confirmLabel: 'Resume' };
      const message =
        next === 'freeze' ? 'Until it is resumed, it opens no door. It still ends on its day.' : undefined;
      if (await confirm({ ...question, message })) {
        await updateFitnessEntitlement({ ...refOf(member), action: next });
      }
    });

  const renew = (member: GymMember) =>
    member.soldAs ? void pushRoute('/korvel/membership') : setRenewed(member);

  /** Answers what whoever stands there most likely wants. */
  function nextOf(member: GymMember): DoorAct {
    const { refusal, cameAt } = member;
    if (refusal === 'frozen') return { label: 'Resume', press: () => turn(member, 'resume') };
    if (refusal === 'not_started') return { label: 'Let in', press: () => enterAllTheSame(member) };
    if (refusal) return { label: 'Renew', press: () => renew(member) };
    if (cameAt) return { label: 'Check in again', press: () => enterAgain(member) };
    return { label: 'Check in', press: () => enter(member) };
  }

  const dialogs = (
    <>
      {asksPin ? (
        <OwnerPinPrompt
          title="Owner Authorization"
          text={say(fillText('Enter the Owner PIN to let {name} in.', { name: asksPin.customerName }))}
          verify={async (pin) => (await letIn(refOf(asksPin), pin)) !== undefined}
          onAuthorized={() => setAsksPin(undefined)}
          onCancel={() => setAsksPin(undefined)}
        />
      ) : null}
      {renewed ? <RenewForm member={renewed} onClose={() => setRenewed(undefined)} /> : null}
    </>
  );
  return { busy: action, nextOf, turn, renew, enterAllTheSame, dialogs };
}

export type DoorActs = ReturnType<typeof useDoorActs>;
