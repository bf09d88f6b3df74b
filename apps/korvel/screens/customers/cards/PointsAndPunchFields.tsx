import type { Form } from '@/apps/korvel/components/forms/useForm';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import type { ProgramDraft } from '@/apps/korvel/services/customers/programDraft';
import { AdaptiveOptionSelector } from '@/ui/forms/AdaptiveOptionSelector';
import { MoneyField } from '@/ui/forms/MoneyField';
import { SideBySide } from '@/ui/forms/SideBySide';
import { TextField } from '@/ui/forms/TextField';
import { RewardItemField } from './RewardItemField';

export interface ProgramFieldsProps {
  branch: BranchScope;
  form: Form<ProgramDraft>;
}

const METRICS = [
  { key: 'visits', label: 'Visits' },
  { key: 'purchases', label: 'Purchases' },
  { key: 'specific_item', label: 'One item' },
  { key: 'specific_service', label: 'Services' },
];

export const PointsFields = ({ form }: ProgramFieldsProps) => (
  <>
    <SideBySide>
      <MoneyField label="Spend amount (₱)" {...form.text('spendAmount')} />
      <TextField label="Points earned" inputMode="decimal" selectTextOnFocus {...form.text('pointsEarned')} />
    </SideBySide>
    <TextField
      label="Expires after days"
      inputMode="numeric"
      selectTextOnFocus
      hint="0: never. Older points are shown at the points desk, where they can be taken off."
      {...form.text('expirationDays')}
    />
    <TextField
      label="Promo bonus ×"
      inputMode="decimal"
      selectTextOnFocus
      hint="For days with more points: chosen at the points desk."
      {...form.text('bonusMultiplier')}
    />
  </>
);

export function PunchFields({ branch, form }: ProgramFieldsProps) {
  const { metric, qualifyingReference } = form.values;
  const isSpecific = metric === 'specific_item' || metric === 'specific_service';
  return (
    <>
      <SideBySide>
        <TextField
          label="Punches required"
          inputMode="numeric"
          selectTextOnFocus
          {...form.text('targetCount')}
        />
        <TextField
          label="Valid for months"
          inputMode="numeric"
          selectTextOnFocus
          hint="Customers read it. No stamp is taken off by itself."
          {...form.text('validityMonths')}
        />
      </SideBySide>
      <AdaptiveOptionSelector
        label="Count punches from"
        accessibilityLabel="Choose punch-count source"
        options={METRICS}
        hint={
          metric === 'visits'
            ? 'One punch per checkout visit, whatever the basket size.'
            : 'One punch per qualifying item — a receipt with 4 qualifying items earns 4 punches (quantity counts).'
        }
        {...form.selection('metric')}
      />
      {isSpecific ? (
        <RewardItemField
          label="Which one counts? (all, unless chosen)"
          branch={branch}
          itemId={qualifyingReference}
          countsSizes
          onChoose={(item) => form.change({ qualifyingReference: item })}
        />
      ) : null}
      <TextField label="Reward in words" placeholder="e.g. 1 free wash" {...form.text('rewardLabel')} />
      <TextField
        label="Reward message"
        placeholder="Enjoy your free reward!"
        {...form.text('rewardMessage')}
      />
      <TextField
        label="Terms & conditions"
        placeholder="One punch per purchase…"
        multiline
        {...form.longText('terms')}
      />
    </>
  );
}
