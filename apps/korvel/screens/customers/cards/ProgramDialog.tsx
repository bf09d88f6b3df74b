import { FormDialog } from '@/apps/korvel/components/forms/FormDialog';
import { FormField } from '@/apps/korvel/components/forms/FormField';
import { QrPicture } from '@/apps/korvel/components/forms/QrPicture';
import { useForm } from '@/apps/korvel/components/forms/useForm';
import type {
  ProgramConfiguration,
  ProgramKind,
  RewardProgram,
} from '@/apps/korvel/offline/customers/loyaltyRecords';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { rewardProgramService } from '@/apps/korvel/services/customers/rewardProgramService';
import { readAmount, writeAmount } from '@/platform/values/money';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { CheckRow } from '@/ui/forms/CheckRow';
import { MoneyField } from '@/ui/forms/MoneyField';
import { TextField } from '@/ui/forms/TextField';
import { draftOf, faultOfPlans, MembershipPlans, planOf } from './MembershipPlans';
import { RewardItemField } from './RewardItemField';

export const PROGRAM_NAMES: Record<ProgramKind, string> = {
  points: 'Points card',
  punch: 'Stamp card',
  membership: 'Membership card',
};

/** The two numbers that make a card, as people say them. */
const NUMBERS: Record<ProgramKind, readonly [ProgramField, ProgramField]> = {
  points: [
    { key: 'spendAmount', label: 'Pesos to spend' },
    { key: 'pointsEarned', label: 'Points for that' },
  ],
  punch: [
    { key: 'targetCount', label: 'Stamps for a full card' },
    { key: 'validityMonths', label: 'Months that it holds' },
  ],
  membership: [
    { key: 'feeAmount', label: 'Fee in pesos' },
    { key: 'validityMonths', label: 'Months that it holds' },
  ],
};
interface ProgramField {
  key: 'spendAmount' | 'pointsEarned' | 'targetCount' | 'validityMonths' | 'feeAmount';
  label: string;
}

export interface ProgramDialogProps {
  branch: BranchScope;
  kind: ProgramKind;
  program?: RewardProgram;
  onClose: () => void;
}

/** What a card is called, what it takes, and what a full one gives. */
export function ProgramDialog({ branch, kind, program, onClose }: ProgramDialogProps) {
  const configuration = program?.configuration ?? rewardProgramService.defaultConfiguration(kind);
  const [reward] = configuration.catalog ?? [];
  const [first, second] = NUMBERS[kind];
  const number = (text: string) => (readAmount(text) > 0 ? undefined : 'Enter a number above zero.');
  const needsNumber = kind !== 'membership';
  const givesItem = reward?.rewardType === 'product';
  const givesPesos = reward?.rewardType === 'discount' && reward.discountKind !== 'percentage';
  const form = useForm({
    start: {
      name: program?.name ?? PROGRAM_NAMES[kind],
      first: writeAmount(configuration[first.key] ?? 0),
      second: writeAmount(configuration[second.key] ?? 0),
      reward: reward?.name ?? '',
      requirement: String(reward?.requirement ?? 0),
      item: (program && reward?.posItemReference) ?? '',
      pesosOff: writeAmount(reward?.discountAmount ?? 0),
      enabled: program?.enabled ?? true,
      isPublic: program?.publicRegistrationEnabled ?? true,
      plans: (configuration.plans ?? []).map(draftOf),
      qr: configuration.paymentQrImageUrl ?? '',
      instructions: configuration.paymentInstructions ?? '',
    },
    check: (values) => ({
      name: values.name.trim() ? undefined : 'Enter a name.',
      first: number(values.first),
      second: number(values.second),
      reward: values.reward.trim() ? undefined : 'Say what the card gives.',
      requirement: needsNumber ? number(values.requirement) : undefined,
      item: !givesItem || values.item ? undefined : 'Choose what they get for a full card.',
      pesosOff: givesPesos ? number(values.pesosOff) : undefined,
      plans: faultOfPlans(values.plans),
    }),
    save: ({ name, enabled, isPublic, plans, qr, instructions, ...values }) => {
      const requirement = needsNumber ? Math.round(readAmount(values.requirement)) : 0;
      const next: ProgramConfiguration = {
        ...configuration,
        [first.key]: readAmount(values.first),
        [second.key]: readAmount(values.second),
        ...(kind === 'membership' && {
          plans: plans.map(planOf),
          paymentQrImageUrl: qr || undefined,
          paymentInstructions: instructions.trim() || undefined,
          paymentMethods: qr ? ['counter_cash', 'qr_payment'] : ['counter_cash'],
        }),
        catalog: reward
          ? [
              {
                ...reward,
                name: values.reward.trim(),
                requirement,
                ...(givesItem && { posItemReference: values.item }),
                ...(givesPesos && { discountAmount: readAmount(values.pesosOff) }),
              },
              ...(configuration.catalog ?? []).slice(1),
            ]
          : configuration.catalog,
      };
      const saved = { kind, name: name.trim(), enabled, publicRegistrationEnabled: isPublic };
      return rewardProgramService.saveProgram({ ...branch, ...saved, configuration: next });
    },
    onSaved: onClose,
    failedTitle: 'The card was not saved',
  });
  return (
    <FormDialog
      form={form}
      title={PROGRAM_NAMES[kind]}
      onClose={onClose}
      preferredHeight={760}
      saveLabel="Save card"
    >
      <TextField label="Name" {...form.text('name')} />
      {/* Each plan has a price and a term of its own. */}
      {form.values.plans.length === 0 ? (
        <>
          <TextField label={first.label} inputMode="decimal" {...form.text('first')} />
          <TextField label={second.label} inputMode="decimal" {...form.text('second')} />
        </>
      ) : null}
      <TextField label="Reward" {...form.text('reward')} />
      {givesItem ? (
        <RewardItemField
          branch={branch}
          itemId={form.values.item}
          onChoose={(item) => form.change({ item })}
          error={form.errors.item}
        />
      ) : null}
      {givesPesos ? <MoneyField label="Pesos off the bill" {...form.text('pesosOff')} /> : null}
      {needsNumber ? (
        <TextField
          label={kind === 'points' ? 'Points that it costs' : 'Stamps that it costs'}
          inputMode="numeric"
          {...form.text('requirement')}
        />
      ) : null}
      {kind === 'membership' ? (
        <>
          <FormField form={form} name="plans">
            {({ value, onChange }) => (
              <MembershipPlans plans={value} fee={readAmount(form.values.first)} onChange={onChange} />
            )}
          </FormField>
          <AppText style={atoms.bold}>QR code by which members pay</AppText>
          <FormField form={form} name="qr">
            {({ value, onChange }) => <QrPicture uri={value} onChange={onChange} />}
          </FormField>
          <TextField
            label="How to pay (optional)"
            placeholder="e.g. GCash to Nena, then enter the reference"
            {...form.text('instructions')}
          />
        </>
      ) : null}
      <CheckRow
        label="Customers can have this card"
        checked={form.values.enabled}
        onChange={(enabled) => form.change({ enabled })}
      />
      <CheckRow
        label="They can join by themselves with the link"
        checked={form.values.isPublic}
        onChange={(isPublic) => form.change({ isPublic })}
      />
    </FormDialog>
  );
}
