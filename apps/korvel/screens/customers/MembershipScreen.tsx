import { useRef, useState } from 'react';
import { type TextInput, View } from 'react-native';
import { sayFailure } from '@/apps/korvel/components/forms/sayFailure';
import { useForm } from '@/apps/korvel/components/forms/useForm';
import { RecordList } from '@/apps/korvel/components/lists/RecordList';
import type { RecordColumn } from '@/apps/korvel/components/lists/recordColumns';
import { CustomerPickerSection } from '@/apps/korvel/components/pos/checkout/CustomerPickerSection';
import { useVerifiedKorvelSession } from '@/apps/korvel/components/session/KorvelAccessProvider';
import { KorvelShell } from '@/apps/korvel/components/shell/KorvelShell';
import { UserFacingErrorCard } from '@/apps/korvel/components/shell/UserFacingErrorCard';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import { useBusinessWorkspace } from '@/apps/korvel/components/workspace/BusinessWorkspaceProvider';
import type { DurationType } from '@/apps/korvel/offline/customers/loyaltyRecords';
import type { Customer } from '@/apps/korvel/offline/customers/records';
import type { KorvelRole } from '@/apps/korvel/offline/session/records';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import {
  type Membership,
  type MembershipStatus,
  membershipService,
} from '@/apps/korvel/services/customers/membershipService';
import { notify } from '@/platform/device/dialogs';
import { dayText } from '@/platform/values/businessDate';
import { readAmount, writeAmount } from '@/platform/values/money';
import { atoms } from '@/ui/atoms';
import { AdaptiveOptionSelector } from '@/ui/forms/AdaptiveOptionSelector';
import { KeyboardSafeFormModal } from '@/ui/forms/KeyboardSafeFormModal';
import { MoneyField } from '@/ui/forms/MoneyField';
import { TextField } from '@/ui/forms/TextField';
import { KitButton } from '@/ui/kit/KitButton';
import { KitStatusChip, type KitStatusChipProps } from '@/ui/kit/KitStatusChip';
import { useAction } from '@/ui/useAction';

const CHIPS: Record<MembershipStatus, KitStatusChipProps> = {
  active: { label: 'Active', tone: 'success' },
  expiring_soon: { label: 'Ends soon', tone: 'warning' },
  expired: { label: 'Expired', tone: 'danger' },
  cancelled: { label: 'Cancelled', tone: 'neutral' },
};
const TERMS: ReadonlyArray<{ key: DurationType; label: string }> = [
  { key: 'monthly', label: 'One month' },
  { key: 'quarterly', label: 'Three months' },
  { key: 'yearly', label: 'One year' },
  { key: 'lifetime', label: 'For life' },
];

const columns: ReadonlyArray<RecordColumn<Membership>> = [
  { title: 'Member', value: ({ benefits }) => benefits.customerName, share: 3 },
  { title: 'Code', value: ({ memberCode }) => memberCode, share: 2 },
  {
    title: 'Until',
    value: ({ expiresAt }) => expiresAt,
    text: ({ expiresAt }) => (expiresAt ? dayText(expiresAt) : '—'),
    share: 2,
  },
  {
    title: 'Status',
    value: ({ status }) => CHIPS[status].label,
    draw: ({ status }) => <KitStatusChip {...CHIPS[status]} />,
    inCard: 'chip',
    share: 2,
  },
];

/** Who has paid to be a member, and until when. */
export function MembershipScreen({ role }: { role: KorvelRole }) {
  const { businessId, branchId } = useBusinessWorkspace();
  const branch = { businessId, branchId };
  const field = useRef<TextInput>(null);
  const [code, setCode] = useState('');
  const [open, setOpen] = useState<Membership | 'new'>();
  const found = useLoaded({
    of: branch,
    domains: ['loyalty'],
    load: () => membershipService.listMemberships(businessId, branchId),
  });
  async function verify() {
    if (!code.trim()) return field.current?.focus();
    const { membership, message } = await membershipService.verifyQr(businessId, code);
    await notify(message, membership?.benefits.customerName);
  }
  return (
    <KorvelShell role={role} subtitle="Members and their terms" fillHeight showHeader>
      <RecordList
        found={found}
        columns={columns}
        onOpen={setOpen}
        empty={{ title: 'There are no members yet.' }}
        exported={{ fileName: 'members', title: 'Members' }}
        header={
          <View style={atoms.row}>
            <View style={atoms.fill}>
              <TextField
                ref={field}
                aria-label="Member code"
                placeholder="Member code"
                autoCapitalize="none"
                autoCorrect={false}
                value={code}
                onChangeText={setCode}
                onSubmitEditing={verify}
              />
            </View>
            <KitButton label="Look up" tone="secondary" onPress={verify} />
          </View>
        }
        acts={[{ label: 'New member', onPress: () => setOpen('new') }]}
      />
      {open ? (
        <MembershipDialog
          branch={branch}
          membership={open === 'new' ? undefined : open}
          onClose={() => setOpen(undefined)}
        />
      ) : null}
    </KorvelShell>
  );
}

interface MembershipDialogProps {
  branch: BranchScope;
  /** Absent: a new one is sold. */
  membership?: Membership;
  onClose: () => void;
}

function MembershipDialog({ branch, membership, onClose }: MembershipDialogProps) {
  const createdBy = useVerifiedKorvelSession()?.userId;
  const [customer, setCustomer] = useState<Customer>();
  const [reason, setReason] = useState('');
  const { action, act } = useAction<'cancel'>(sayFailure('The membership was not cancelled'));
  const form = useForm({
    start: {
      durationType: membership?.benefits.durationType ?? 'yearly',
      fee: writeAmount(membership?.benefits.feeAmount ?? 0),
    },
    check: ({ fee }) => ({
      fee: readAmount(fee) >= 0 ? undefined : 'Enter an amount like 5 or 12.50.',
    }),
    async save({ durationType, fee }) {
      const term = { durationType: durationType as DurationType, feeAmount: readAmount(fee) };
      if (membership) await membershipService.renewMembership(membership.id, term);
      else if (customer) {
        const { id: customerId, customerName } = customer;
        await membershipService.createMembership({ ...branch, ...term, customerId, customerName, createdBy });
      }
    },
    onSaved: onClose,
    failedTitle: 'The membership was not saved',
  });
  const cancel = () =>
    act('cancel', async () => {
      await membershipService.cancelMembership(membership?.id ?? '', reason);
      onClose();
    });
  return (
    <KeyboardSafeFormModal
      visible
      title={membership?.benefits.customerName ?? 'New member'}
      subtitle={membership?.memberCode}
      onClose={() => form.leave(onClose)}
      maxWidth={460}
      footer={
        <KitButton
          label={membership ? 'Renew from today' : 'Save membership'}
          disabled={!membership && !customer}
          busy={form.isSaving}
          onPress={form.submit}
          style={atoms.fill}
        />
      }
    >
      <View style={atoms.gapMd}>
        {membership ? null : (
          <CustomerPickerSection
            {...branch}
            selected={customer}
            total={0}
            startsOpen
            onSelect={setCustomer}
          />
        )}
        <AdaptiveOptionSelector label="How long" options={TERMS} {...form.selection('durationType')} />
        <MoneyField label="Fee in pesos" {...form.text('fee')} />
        {form.failure ? <UserFacingErrorCard {...form.failure} onDismiss={form.dismissFailure} /> : null}
        {membership && membership.status !== 'cancelled' ? (
          <View style={atoms.row}>
            <View style={atoms.fill}>
              <TextField
                aria-label="Why is it cancelled?"
                placeholder="Why is it cancelled?"
                value={reason}
                onChangeText={setReason}
              />
            </View>
            <KitButton
              label="Cancel membership"
              tone="secondary"
              disabled={!reason.trim()}
              busy={action === 'cancel'}
              onPress={cancel}
            />
          </View>
        ) : null}
      </View>
    </KeyboardSafeFormModal>
  );
}
