import Check from 'lucide-react-native/icons/check';
import Plus from 'lucide-react-native/icons/plus';
import X from 'lucide-react-native/icons/x';
import { useState } from 'react';
import { StyleSheet, useWindowDimensions, View } from 'react-native';
import { SearchField } from '@/apps/korvel/components/lists/SearchField';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import { useBusinessWorkspace } from '@/apps/korvel/components/workspace/BusinessWorkspaceProvider';
import type { CateringDish } from '@/apps/korvel/services/orders/cateringBooking';
import { feesOfForm } from '@/apps/korvel/services/orders/cateringForm';
import { type PosProductShell, searchPosCatalogShell } from '@/apps/korvel/services/pos/posCatalog';
import { fillText } from '@/platform/values/filledText';
import { formatPeso } from '@/platform/values/money';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { framedPart } from '@/ui/cardSurface';
import { AdaptiveOptionSelector } from '@/ui/forms/AdaptiveOptionSelector';
import { SideBySide } from '@/ui/forms/SideBySide';
import { TextField } from '@/ui/forms/TextField';
import { KitButton } from '@/ui/kit/KitButton';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { markChosen, Tappable } from '@/ui/Tappable';
import { colors, fontSize, fontWeight, radii, spacing } from '@/ui/tokens';
import type { CateringStepProps } from './ClientStep';

const MOST_SHOWN = 60;
const FEE_MODES = [
  { key: 'overall', label: 'Overall add-on' },
  { key: 'per_pax', label: 'Per pax' },
];

/** How many come, for how much, and what they eat. */
export function MenuStep({ form, branch }: CateringStepProps) {
  return (
    <>
      <View style={atoms.rowMd}>
        <View style={atoms.fill}>
          <TextField
            label="No. of pax"
            required
            inputMode="numeric"
            selectTextOnFocus
            textStyle={styles.figure}
            {...form.text('pax')}
          />
        </View>
        <View style={atoms.fill}>
          <TextField
            label="Package price per pax"
            required
            inputMode="decimal"
            selectTextOnFocus
            left={<AppText muted>₱</AppText>}
            textStyle={styles.figure}
            {...form.text('pricePerPax')}
          />
        </View>
      </View>
      <Fees form={form} />
      <Dishes form={form} branch={branch} />
      <TextField label="Add-ons or special instructions" multiline {...form.longText('note')} />
    </>
  );
}

function Fees({ form }: Pick<CateringStepProps, 'form'>) {
  const { fees, feeLabel, feeAmount, feeMode } = form.values;
  const [isOpen, setOpen] = useState(feeLabel !== '' || feeAmount !== '');
  const say = useVisibleText();
  function add() {
    const added = feesOfForm(form.values);
    if (added.length === fees.length) {
      form.refuse({ feeAmount: 'Enter an add-on label and an amount greater than zero.' });
      return;
    }
    form.change({ fees: added, feeLabel: '', feeAmount: '', feeMode: 'overall' });
    setOpen(false);
  }
  return (
    <>
      {fees.map((fee) => (
        <View key={fee.id} style={styles.fee}>
          <AppText translate={false} numberOfLines={1} style={[atoms.semibold, styles.feeName]}>
            {fee.label}
          </AppText>
          <AppText muted numberOfLines={1} style={atoms.fill}>
            {fee.mode === 'per_pax' ? 'Per pax' : 'Overall add-on'}
          </AppText>
          <AppText translate={false} style={atoms.semibold}>
            {formatPeso(fee.amount)}
          </AppText>
          <Tappable
            aria-label={`${say('Remove')} ${fee.label}`}
            onPress={() => form.change({ fees: fees.filter((each) => each !== fee) })}
            style={atoms.touch}
          >
            <X size={18} color={colors.textMuted} />
          </Tappable>
        </View>
      ))}
      {isOpen ? (
        <View style={styles.newFee}>
          <TextField
            label="Optional additional charge"
            placeholder="Charge label (e.g. transport)"
            {...form.text('feeLabel')}
          />
          <SideBySide>
            <TextField
              aria-label="Amount"
              placeholder="0.00"
              inputMode="decimal"
              {...form.text('feeAmount')}
              onSubmitEditing={add}
            />
            <AdaptiveOptionSelector
              accessibilityLabel="How it is charged"
              options={FEE_MODES}
              minWidth={0}
              selectedKey={feeMode}
              onSelect={(mode) => form.change({ feeMode: mode as typeof feeMode })}
            />
          </SideBySide>
          <KitButton tone="secondary" compact label="Add charge" onPress={add} />
        </View>
      ) : (
        <KitButton
          tone="quiet"
          compact
          icon={<Plus size={18} color={colors.brand} />}
          label="Add charge"
          onPress={() => setOpen(true)}
          style={styles.link}
        />
      )}
    </>
  );
}

const dishOf = ({
  id,
  productId,
  variantId,
  name,
  itemKind,
  inventoryPolicy,
}: PosProductShell): CateringDish => ({
  catalogItemId: id,
  productId,
  variantId,
  name,
  ...(itemKind && { itemKind }),
  ...(inventoryPolicy && { inventoryPolicy }),
});

function Dishes({ form, branch }: CateringStepProps) {
  const { vertical } = useBusinessWorkspace();
  const isWide = useWindowDimensions().width >= 600;
  const { dishes } = form.values;
  const [query, setQuery] = useState('');
  const { value: shelf } = useLoaded({
    of: branch,
    by: query,
    domains: ['catalog'],
    load: async () =>
      (await searchPosCatalogShell({ ...branch, vertical: vertical.id, query }, { limit: MOST_SHOWN }))
        .records,
  });
  // Dishes first: what sells most in a day are often drinks.
  const isDish = ({ itemKind }: CateringDish) => itemKind === 'menu_item';
  const all = (shelf ?? []).map(dishOf);
  const offered = [...all.filter(isDish), ...all.filter((each) => !isDish(each))];
  // Dishes that were chosen stay in sight, also when the menu has them no more.
  const missing = dishes.filter((dish) => !offered.some((each) => each.catalogItemId === dish.catalogItemId));
  const shown = query ? offered : [...missing, ...offered];
  const { length: count } = dishes;
  const title =
    count === 0
      ? 'No viands selected yet.'
      : fillText(count === 1 ? '{count} viand selected' : '{count} viands selected', { count });
  return (
    <>
      <AppText role="heading" variant="heading">
        {title}
      </AppText>
      <SearchField placeholder="Search menu viands" value={query} onChange={setQuery} />
      <View style={atoms.wrap}>
        {shown.map((dish) => {
          const isChosen = dishes.some(({ catalogItemId }) => catalogItemId === dish.catalogItemId);
          const next = isChosen
            ? dishes.filter(({ catalogItemId }) => catalogItemId !== dish.catalogItemId)
            : [...dishes, dish];
          const Mark = isChosen ? Check : Plus;
          return (
            <Tappable
              key={dish.catalogItemId}
              translate={false}
              {...markChosen(isChosen)}
              onPress={() => form.change({ dishes: next })}
              style={[styles.dish, isWide && styles.wideDish, isChosen && atoms.chosen]}
            >
              <Mark size={18} color={isChosen ? colors.brandDark : colors.text} />
              <AppText translate={false} numberOfLines={2} style={[atoms.fill, styles.dishName]}>
                {dish.name}
              </AppText>
            </Tappable>
          );
        })}
      </View>
      {shelf && shown.length === 0 ? (
        <AppText muted>
          {query
            ? fillText('No menu items match “{query}”. Try the exact item name.', { query })
            : 'Your menu has no dishes yet. The booking can do without.'}
        </AppText>
      ) : null}
    </>
  );
}

const styles = StyleSheet.create({
  figure: { fontSize: 20, fontWeight: fontWeight.bold },
  fee: {
    minHeight: 52,
    flexDirection: 'row',
    alignItems: 'center',
    gap: spacing.sm,
    paddingLeft: spacing.md,
    borderRadius: radii.md,
    borderWidth: 1,
    borderColor: colors.border,
    backgroundColor: colors.surface,
  },
  feeName: { flexShrink: 1 },
  newFee: {
    ...framedPart,
    backgroundColor: colors.surfaceSubtle,
  },
  link: { alignSelf: 'flex-start', paddingHorizontal: 0 },
  dish: {
    flexGrow: 1,
    flexBasis: 132,
    minHeight: 52,
    flexDirection: 'row',
    alignItems: 'center',
    gap: spacing.sm,
    paddingHorizontal: spacing.md,
    paddingVertical: spacing.xs,
    borderRadius: radii.md,
    borderWidth: 2,
    borderColor: colors.border,
    backgroundColor: colors.surface,
  },
  wideDish: { flexBasis: 180 },
  dishName: { fontSize: fontSize.bodyLarge, fontWeight: fontWeight.semibold },
});
