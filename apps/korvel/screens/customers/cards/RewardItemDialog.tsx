import { FormDialog } from '@/apps/korvel/components/forms/FormDialog';
import { useForm } from '@/apps/korvel/components/forms/useForm';
import type { ProgramKind, RewardCatalogItem } from '@/apps/korvel/offline/customers/loyaltyRecords';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { type RewardItemDraft, rewardItemOf } from '@/apps/korvel/services/customers/rewardItem';
import { readAmount, writeAmount } from '@/platform/values/money';
import { AdaptiveOptionSelector } from '@/ui/forms/AdaptiveOptionSelector';
import { MoneyField } from '@/ui/forms/MoneyField';
import { SideBySide } from '@/ui/forms/SideBySide';
import { TextField } from '@/ui/forms/TextField';
import { REWARD_ICONS } from './RewardIcon';
import { RewardItemField } from './RewardItemField';

const TYPES = [
  { key: 'product', label: 'Free item' },
  { key: 'discount', label: 'Discount' },
  { key: 'service', label: 'Free service' },
];
const BENEFIT = { key: 'benefit', label: 'Benefit' };
const DISCOUNTS = [
  { key: 'fixed', label: 'Fixed ₱' },
  { key: 'percentage', label: 'Percent %' },
];
export const USES = [
  { key: 'unlimited', label: 'As often as they like' },
  { key: 'once', label: 'Once' },
  { key: 'per_visit', label: 'Once a visit' },
  { key: 'monthly', label: 'Once a month' },
  { key: 'annually', label: 'Once a year' },
];
const UNITS = [
  { key: 'weeks', label: 'weeks' },
  { key: 'months', label: 'months' },
  { key: 'years', label: 'years' },
];
const ICON_WORDS: Readonly<Record<string, string>> = {
  gift: 'Gift',
  discount: 'Discount',
  delivery: 'Delivery',
  drink: 'Drink',
  meal: 'Meal',
  service: 'Service',
  priority: 'Priority',
  crown: 'Crown',
  star: 'Star',
  ticket: 'Ticket',
};

/** Answers what the form opens with: the reward, or what a new one of this card begins as. */
function startOf(kind: ProgramKind, targetCount: string, item?: RewardCatalogItem): RewardItemDraft {
  const term = item?.membershipDurationRequirement;
  const isMembership = kind === 'membership';
  const usual = isMembership
    ? { icon: 'crown', rewardType: 'benefit', usage: 'unlimited', requirement: '0' }
    : {
        icon: kind === 'punch' ? 'ticket' : 'gift',
        rewardType: 'product',
        usage: 'once',
        requirement: kind === 'punch' ? targetCount : '100',
      };
  return {
    name: item?.name ?? '',
    description: item?.description ?? '',
    icon: item?.icon ?? usual.icon,
    rewardType: item?.rewardType ?? usual.rewardType,
    requirement: item ? String(item.requirement) : usual.requirement,
    discountKind: item?.discountKind ?? 'fixed',
    discountAmount: item?.discountAmount ? writeAmount(item.discountAmount) : '',
    posItemReference: item?.posItemReference ?? '',
    usage: item?.usage ?? usual.usage,
    duration: String(term?.value ?? 1),
    unit: term?.unit ?? 'months',
  };
}

export interface RewardItemDialogProps {
  branch: BranchScope;
  kind: ProgramKind;
  targetCount: string;
  item?: RewardCatalogItem;
  onSave: (item: RewardCatalogItem) => void;
  onClose: () => void;
}

/** One thing that a card gives. */
export function RewardItemDialog({
  branch,
  kind,
  targetCount,
  item,
  onSave,
  onClose,
}: RewardItemDialogProps) {
  const isMembership = kind === 'membership';
  const form = useForm<RewardItemDraft>({
    start: startOf(kind, targetCount, item),
    check: ({ name, rewardType, discountAmount, posItemReference, requirement }) => ({
      name: name.trim() ? undefined : 'Enter a name.',
      requirement: isMembership || readAmount(requirement) >= 1 ? undefined : 'Enter a number above zero.',
      discountAmount:
        rewardType !== 'discount' || readAmount(discountAmount) > 0
          ? undefined
          : 'Enter how much comes off the bill.',
      posItemReference:
        (rewardType !== 'product' && rewardType !== 'service') || posItemReference
          ? undefined
          : 'Choose what they get for a full card.',
    }),
    save: async (draft) => onSave(rewardItemOf(kind, draft, item)),
    onSaved: onClose,
  });
  const { rewardType, discountKind, posItemReference } = form.values;
  return (
    <FormDialog
      form={form}
      title={item ? 'Edit reward' : 'New reward'}
      onClose={onClose}
      saveLabel={item ? 'Update the reward' : 'Add to the card'}
    >
      <TextField label="Name" placeholder="Reward or benefit name" autoFocus={!item} {...form.text('name')} />
      <TextField
        label="Short description"
        placeholder="What the customer receives"
        {...form.text('description')}
      />
      <AdaptiveOptionSelector
        label="Reward type"
        accessibilityLabel="Choose reward type"
        options={isMembership ? [BENEFIT, ...TYPES] : TYPES}
        {...form.selection('rewardType')}
      />
      {rewardType === 'discount' ? (
        <>
          <AdaptiveOptionSelector
            label="Discount type"
            options={DISCOUNTS}
            {...form.selection('discountKind')}
          />
          {discountKind === 'fixed' ? (
            <MoneyField
              label="Peso amount off (₱)"
              placeholder="e.g. 100"
              hint="A flat peso amount taken off at checkout."
              {...form.text('discountAmount')}
            />
          ) : (
            <TextField
              label="Percent off the sale (%)"
              placeholder="e.g. 10"
              inputMode="decimal"
              hint="Taken as a percent of the current sale subtotal at checkout."
              {...form.text('discountAmount')}
            />
          )}
        </>
      ) : null}
      {rewardType === 'product' || rewardType === 'service' ? (
        <RewardItemField
          branch={branch}
          itemId={posItemReference}
          onChoose={(id) => form.change({ posItemReference: id })}
          error={form.errors.posItemReference}
        />
      ) : null}
      {isMembership ? (
        <>
          <AdaptiveOptionSelector
            label="Benefit use limit"
            accessibilityLabel="Choose benefit use limit"
            options={USES}
            {...form.selection('usage')}
          />
          <SideBySide>
            <TextField
              label="Minimum membership availed"
              inputMode="numeric"
              selectTextOnFocus
              hint="This perk unlocks only after the customer avails at least this membership duration."
              {...form.text('duration')}
            />
            <AdaptiveOptionSelector
              label="Duration unit"
              options={UNITS}
              minWidth={0}
              {...form.selection('unit')}
            />
          </SideBySide>
        </>
      ) : (
        <TextField
          label={kind === 'points' ? 'Points required' : 'Stamps required'}
          inputMode="numeric"
          selectTextOnFocus
          {...form.text('requirement')}
        />
      )}
      <AdaptiveOptionSelector
        label="Graphic icon"
        accessibilityLabel="Choose graphic icon"
        options={REWARD_ICONS.map((key) => ({ key, label: ICON_WORDS[key] ?? key }))}
        {...form.selection('icon')}
      />
    </FormDialog>
  );
}
