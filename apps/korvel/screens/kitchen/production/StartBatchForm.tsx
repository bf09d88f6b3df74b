import { View } from 'react-native';
import { FormDialog } from '@/apps/korvel/components/forms/FormDialog';
import { useForm } from '@/apps/korvel/components/forms/useForm';
import { useCan } from '@/apps/korvel/components/session/useCan';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { readNumber } from '@/apps/korvel/services/catalog/validateProductEditorValue';
import { type CookableDish, cookAhead } from '@/apps/korvel/services/kitchen/cookAhead';
import { fillText } from '@/platform/values/filledText';
import { newUuid } from '@/platform/values/newUuid';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { AdaptiveOptionSelector } from '@/ui/forms/AdaptiveOptionSelector';
import { TextField } from '@/ui/forms/TextField';
import { useVisibleText } from '@/ui/language/useVisibleText';

interface StartBatchFormProps {
  scope: BranchScope;
  dishes: readonly CookableDish[];
  onClose: () => void;
}

const blank = { id: '', dish: '', planned: '10', actual: '10' };
const isYield = (text: string) => readNumber(text) > 0 && Number.isFinite(readNumber(text));

/** Asks the cook what was made, how much of it was planned, and what came of it. */
export function StartBatchForm({ scope, dishes, onClose }: StartBatchFormProps) {
  const say = useVisibleText();
  const mayChangeMenu = useCan('products.edit');
  const offered = dishes.filter(({ isCookedAhead }) => isCookedAhead || mayChangeMenu);
  const form = useForm({
    start: { ...blank, id: newUuid(), dish: offered.length === 1 ? (offered[0]?.id ?? '') : '' },
    failedTitle: 'Batch not started',
    check: ({ dish, planned, actual }) => ({
      dish: dish ? undefined : 'Select a recipe-linked menu item first.',
      planned: isYield(planned) ? undefined : 'Planned batch yield must be greater than zero.',
      actual: isYield(actual) ? undefined : 'Actual yield must be greater than zero.',
    }),
    async save({ id, dish, planned, actual }) {
      const chosen = dishes.find((each) => each.id === dish);
      if (!chosen) return;
      const { menuProductId, menuVariantId, menuName, station } = chosen;
      const yields = { plannedYield: readNumber(planned), actualYield: readNumber(actual) };
      await cookAhead({ ...scope, id, menuProductId, menuVariantId, menuName, station, ...yields });
    },
    onSaved: onClose,
  });
  const { values, change, text } = form;
  const chosen = dishes.find(({ id }) => id === values.dish);
  return (
    <FormDialog title="Start a batch" saveLabel="Start batch" form={form} onClose={onClose}>
      <AdaptiveOptionSelector
        label="Menu item"
        accessibilityLabel="Select batch menu item"
        minWidth={0}
        options={offered.map(({ id, menuName, categoryName, station }) => ({
          key: id,
          label: menuName,
          isName: true,
          description: `${categoryName} · ${say(station)}`,
        }))}
        {...form.selection('dish')}
      />
      <View style={atoms.rowMd}>
        <View style={atoms.fill}>
          <TextField
            label="Planned yield"
            inputMode="decimal"
            selectTextOnFocus
            {...text('planned')}
            // The actual amount is the planned one, until somebody says otherwise.
            onChangeText={(planned) =>
              change(values.actual === values.planned ? { planned, actual: planned } : { planned })
            }
          />
        </View>
        <View style={atoms.fill}>
          <TextField label="Actual yield" inputMode="decimal" selectTextOnFocus {...text('actual')} />
        </View>
      </View>
      <AppText muted>
        Starting a batch deducts its recipe ingredients. Selling the menu item then deducts only a prepared
        serving.
      </AppText>
      {chosen && !chosen.isCookedAhead ? (
        <AppText muted>
          {fillText('{name} is made to order now. From this batch on, the till sells only what is ready.', {
            name: chosen.menuName,
          })}
        </AppText>
      ) : null}
    </FormDialog>
  );
}
