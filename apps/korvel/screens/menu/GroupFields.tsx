import FlaskConical from 'lucide-react-native/icons/flask-conical';
import Plus from 'lucide-react-native/icons/plus';
import X from 'lucide-react-native/icons/x';
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { SegmentedChoice } from '@/apps/korvel/components/catalog/editor/SegmentedChoice';
import { inventoryKey } from '@/apps/korvel/offline/inventory/stockLedger';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import {
  newOption,
  type TypedChange,
  type TypedGroup,
  type TypedIngredient,
  type TypedOption,
} from '@/apps/korvel/services/kitchen/menu/dish';
import { fillText } from '@/platform/values/filledText';
import { newUuid } from '@/platform/values/newUuid';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { CheckRow } from '@/ui/forms/CheckRow';
import { InlineSelect } from '@/ui/forms/InlineSelect';
import { TextField } from '@/ui/forms/TextField';
import { KitButton } from '@/ui/kit/KitButton';
import { Tappable } from '@/ui/Tappable';
import { colors, radii, spacing } from '@/ui/tokens';
import { IngredientLine } from './IngredientLine';
import { IngredientSearch } from './IngredientSearch';

interface GroupFieldsProps {
  group: TypedGroup;
  /** The ingredients of the dish: an option may take the place of one. */
  ingredients: readonly TypedIngredient[];
  scope: BranchScope;
  onChange: (part: Partial<TypedGroup>) => void;
}

/** One question to the guest, with its answers. */
export function GroupFields({ group, ingredients, scope, onChange }: GroupFieldsProps) {
  const { name, selection, required, options } = group;
  const [openedId, setOpenedId] = useState<string>();
  const changeOption = (id: string, part: Partial<TypedOption>) =>
    onChange({ options: options.map((option) => (option.id === id ? { ...option, ...part } : option)) });
  return (
    <View style={styles.card}>
      <TextField
        label="What do you ask?"
        placeholder="e.g. Milk"
        hint="Other dishes that ask this change, too."
        autoFocus={name === ''}
        value={name}
        onChangeText={(text) => onChange({ name: text })}
      />
      {options.map((option) => (
        <View key={option.id} style={atoms.gapXs}>
          <View style={atoms.row}>
            <View style={styles.name}>
              <TextField
                aria-label="Option"
                placeholder="e.g. Oat milk"
                value={option.name}
                onChangeText={(text) => changeOption(option.id, { name: text })}
              />
            </View>
            <View style={atoms.fill}>
              <TextField
                aria-label={fillText('On top of the price, for {name}', { name: option.name })}
                placeholder="0"
                inputMode="decimal"
                left={
                  <AppText translate={false} muted>
                    +₱
                  </AppText>
                }
                value={option.price}
                onChangeText={(text) => changeOption(option.id, { price: text })}
              />
            </View>
            <Tappable
              aria-label={fillText('Remove {name}', { name: option.name })}
              onPress={() => onChange({ options: options.filter(({ id }) => id !== option.id) })}
              style={styles.remove}
            >
              <X size={18} color={colors.textMuted} />
            </Tappable>
          </View>
          {option.name.trim() ? (
            <Tappable
              aria-label={fillText('What {name} changes in the recipe', { name: option.name })}
              aria-expanded={option.id === openedId}
              onPress={() => setOpenedId(option.id === openedId ? undefined : option.id)}
              style={styles.recipe}
            >
              <FlaskConical size={14} color={colors.brand} />
              <AppText
                translate={option.changes.length === 0}
                variant="caption"
                numberOfLines={1}
                style={styles.link}
              >
                {option.changes.length > 0
                  ? option.changes.map((part) => `${part.name} ${part.quantity} ${part.unit}`).join(', ')
                  : 'Changes the recipe'}
              </AppText>
            </Tappable>
          ) : null}
          {option.id === openedId ? (
            <OptionRecipe
              changes={option.changes}
              ingredients={ingredients}
              scope={scope}
              onChange={(changes) => changeOption(option.id, { changes })}
            />
          ) : null}
        </View>
      ))}
      <KitButton
        compact
        tone="quiet"
        label="Add an option"
        icon={<Plus size={16} color={colors.brand} />}
        onPress={() => onChange({ options: [...options, newOption()] })}
        style={styles.add}
      />
      <SegmentedChoice
        name="How many may they choose?"
        choices={[
          { key: 'single', label: 'One of them' },
          { key: 'multiple', label: 'Several of them' },
        ]}
        chosen={selection}
        onChoose={(next) => onChange({ selection: next })}
      />
      <CheckRow
        label="Guests have to choose"
        checked={required}
        onChange={(next) => onChange({ required: next })}
      />
    </View>
  );
}

interface OptionRecipeProps extends Pick<GroupFieldsProps, 'ingredients' | 'scope'> {
  changes: TypedChange[];
  onChange: (changes: TypedChange[]) => void;
}

/** More of something, none of it, or this in place of that: of one dish, whatever its recipe makes. */
function OptionRecipe({ changes, ingredients, scope, onChange }: OptionRecipeProps) {
  const change = (id: string, part: Partial<TypedChange>) =>
    onChange(changes.map((other) => (other.id === id ? { ...other, ...part } : other)));
  return (
    <>
      {changes.map((part) => {
        const replaced = part.replaces && inventoryKey(part.replaces);
        return (
          <View key={part.id}>
            <IngredientLine
              line={part}
              makes={1}
              onChange={(next) => change(part.id, next)}
              onRemove={() => onChange(changes.filter(({ id }) => id !== part.id))}
              disabled={false}
            />
            <InlineSelect
              options={[
                { key: 'add', label: 'Added' },
                { key: 'remove', label: 'Left out' },
                ...ingredients
                  .filter((line) => inventoryKey(line) !== inventoryKey(part))
                  .map((line) => ({
                    key: inventoryKey(line),
                    label: fillText('In place of {name}', { name: line.name }),
                  })),
                // This one is an ingredient of another dish that asks the same.
                ...(replaced && !ingredients.some((line) => inventoryKey(line) === replaced)
                  ? [{ key: replaced, label: 'In place of something else' }]
                  : []),
              ]}
              selectedKey={replaced ?? part.operation}
              onSelect={(key) => {
                if (key === replaced) return;
                const line = ingredients.find((other) => inventoryKey(other) === key);
                change(
                  part.id,
                  line
                    ? {
                        operation: 'replace',
                        replaces: { productId: line.productId, variantId: line.variantId },
                      }
                    : { operation: key === 'remove' ? 'remove' : 'add', replaces: undefined },
                );
              }}
            />
          </View>
        );
      })}
      <IngredientSearch
        scope={scope}
        known={changes}
        onFound={(line) => onChange([...changes, { ...line, id: newUuid(), operation: 'add' }])}
      />
    </>
  );
}

const styles = StyleSheet.create({
  card: {
    gap: spacing.md,
    padding: spacing.md,
    marginHorizontal: -spacing.xs,
    borderRadius: radii.md,
    backgroundColor: colors.surfaceSubtle,
  },
  name: { flex: 1.5, minWidth: 0 },
  remove: { width: 32, height: 48, alignItems: 'center', justifyContent: 'center' },
  recipe: { minHeight: 32, flexDirection: 'row', alignItems: 'center', gap: 6 },
  link: { flexShrink: 1, color: colors.brand },
  add: { alignSelf: 'flex-start' },
});
