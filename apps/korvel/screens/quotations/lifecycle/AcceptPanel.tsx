import { useState } from 'react';
import { View } from 'react-native';
import { TabletSignaturePad } from '@/apps/korvel/components/quotations/TabletSignaturePad';
import { useCan } from '@/apps/korvel/components/session/useCan';
import { quotationRights } from '@/apps/korvel/offline/orders/quotations/quotationRights';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { plenboLifecycleRepository } from '@/apps/korvel/services/quotations/plenboLifecycleRepository';
import type { ReservationChoice } from '@/apps/korvel/services/quotations/quotationStock';
import { deviceName } from '@/platform/device/deviceName';
import { fillText } from '@/platform/values/filledText';
import { formatPeso } from '@/platform/values/money';
import { atoms } from '@/ui/atoms';
import { TextField } from '@/ui/forms/TextField';
import { KitButton } from '@/ui/kit/KitButton';
import { Choice, Panel } from './Panel';
import type { PanelProps } from './panelProps';
import { putAside, ReservationChoices, useReservation } from './ReservationChoices';

/** The customer says yes: with a signature here, or by word of mouth. */
export function AcceptPanel({
  lifecycle,
  busy,
  run,
  onDraftChange,
  branch,
}: PanelProps & { branch: BranchScope }) {
  const { draft } = lifecycle;
  const mayByHand = useCan(quotationRights.manage);
  const maySign = useCan(quotationRights.write);
  const mayReserve = useCan(quotationRights.work);
  const [method, setMethod] = useState<'manual' | 'tablet_signature'>(
    maySign ? 'tablet_signature' : 'manual',
  );
  const [acceptedName, setName] = useState(draft.customerName ?? '');
  const [signature, setSignature] = useState<string>();
  const [notes, setNotes] = useState('');
  const reservation = useReservation(branch, draft.id);

  const accept = () =>
    run('accept', async (tell) => {
      const choice: ReservationChoice = mayReserve ? reservation.choice : 'do_not_reserve';
      const { draft: accepted, message } = await plenboLifecycleRepository.acceptInternal({
        draft,
        method,
        acceptedName,
        notes,
        deviceSummary: deviceName(),
        signature: method === 'tablet_signature' ? signature : undefined,
      });
      onDraftChange(accepted);
      if (choice === 'do_not_reserve' || reservation.rows.length === 0) {
        return [message, 'Stock reservation was skipped.'];
      }
      // The acceptance stands, whatever becomes of the stock.
      tell([message]);
      return [message, await putAside(branch, draft.id, reservation)];
    });

  return (
    <Panel title="The customer accepts">
      {mayByHand && maySign ? (
        <View style={atoms.row}>
          <Choice
            label="Signature here"
            isChosen={method === 'tablet_signature'}
            onPress={() => setMethod('tablet_signature')}
          />
          <Choice label="By name only" isChosen={method === 'manual'} onPress={() => setMethod('manual')} />
        </View>
      ) : null}
      <TextField label="Accepted by" autoCapitalize="words" value={acceptedName} onChangeText={setName} />
      {method === 'tablet_signature' ? (
        <TabletSignaturePad onChange={setSignature} />
      ) : (
        <TextField
          label="How they accepted"
          placeholder="By phone, by Messenger, at the counter"
          value={notes}
          onChangeText={setNotes}
        />
      )}
      {mayReserve ? <ReservationChoices {...reservation} /> : null}
      <KitButton
        label={fillText('Accept {amount}', { amount: formatPeso(draft.totals.grandTotal) })}
        busy={busy === 'accept'}
        disabled={busy !== null}
        onPress={accept}
      />
    </Panel>
  );
}
