/*
 * Edits how a dish uses stock: through a recipe, as an item counted directly, or not at all. The
 * typed values live in the form, and this code keeps only which size is being looked at.
 * RecipeLines receives one recipe and answers every edit with a whole new one, which changeRecipe
 * stores either on the dish or on the chosen size. Cost and profit are worked out again from those
 * values on each render, so they follow the typing.
 */
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { EditorSection } from '@/apps/korvel/components/catalog/editor/EditorSection';
import { SegmentedChoice } from '@/apps/korvel/components/catalog/editor/SegmentedChoice';
import type { Form } from '@/apps/korvel/components/forms/useForm';
import { inventoryKey } from '@/apps/korvel/offline/inventory/stockLedger';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { sameRecord } from '@/apps/korvel/offline/sync/sameRecord';
import { readNumber } from '@/apps/korvel/services/catalog/validateProductEditorValue';
import {
  costOfRecipe,
  stockOf,
  type TypedDish,
  type TypedIngredient,
  type TypedRecipe,
} from '@/apps/korvel/services/kitchen/menu/dish';
import { fillText } from '@/platform/values/filledText';
import { formatPeso } from '@/platform/values/money';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { CheckRow } from '@/ui/forms/CheckRow';
import { DateInput } from '@/ui/forms/DateInput';
import { TextField } from '@/ui/forms/TextField';
import { KitButton } from '@/ui/kit/KitButton';
import { colors, fontSize, fontWeight, radii, spacing } from '@/ui/tokens';
import { IngredientLine } from './IngredientLine';
import { IngredientSearch } from './IngredientSearch';

/**
 * The keys are written to the form's stock value as they are, and the branches in RecipeFields
 * compare against them; change both together.
 */
const ways = [
  { key: 'recipe', label: 'Recipe ingredients' },
  { key: 'direct', label: 'Direct stock item' },
  { key: 'none', label: 'No stock tracking' },
] as const;

/** Says what one dish costs, and what is left of its price. */
function earningsOf(recipe: TypedRecipe, price: string): string | undefined {
  const { cost } = costOfRecipe(recipe);
  const asked = readNumber(price);
  // Without a known cost there is nothing to say: summaryOf then falls back to counting
  // ingredients, and RecipeLines leaves the figure out.
  if (cost === undefined) return undefined;
  // Written as a negation so that NaN lands here as well as zero and negative prices. It also
  // keeps the division below from dividing by zero.
  if (!(asked > 0)) return fillText('Costs {cost}', { cost: formatPeso(cost) });
  // The percentage is a share of the price, not a markup on the cost. A cost of 30 and a price of
  // 120 give a profit of 90 and 75%; a cost of 150 at that price gives -30 and -25%.
  return fillText('Costs {cost} · earns {profit} ({percent}%)', {
    cost: formatPeso(cost),
    profit: formatPeso(asked - cost),
    percent: Math.round((1 - cost / asked) * 100),
  });
}

function summaryOf(dish: TypedDish): string {
  // Asks stockOf how the dish is tracked instead of reading the stock field itself, so the heading
  // follows that function's answer.
  const stock = stockOf(dish);
  // An onHand field left empty is shown as 0 here; the form value stays as typed.
  if (stock === 'direct')
    return fillText('In stock: {quantity}', { quantity: `${dish.onHand || 0} ${dish.unit}` });
  if (stock === 'none') return 'No stock tracking';
  return (
    earningsOf(dish.recipe, dish.price) ??
    fillText(dish.recipe.lines.length === 1 ? '{count} ingredient' : '{count} ingredients', {
      count: dish.recipe.lines.length,
    })
  );
}

interface RecipeFieldsProps {
  form: Form<TypedDish>;
  /** How the dish is made until this is saved. */
  had?: TypedRecipe;
  scope: BranchScope;
  disabled: boolean;
}

/** Edits what a dish takes out of stock, and shows what that leaves of its price. */
export function RecipeFields({ form, had, scope, disabled }: RecipeFieldsProps) {
  const { values, errors, change, text } = form;
  const { stock, sizes, sizeName, unit } = values;
  // An empty string stands for the dish itself, the same key the first choice of the size picker
  // carries.
  const [sizeId, setSizeId] = useState('');
  // Gives undefined for the dish itself and also for a size that has since been removed, so the
  // view returns to the main recipe without resetting sizeId.
  const size = sizes.find(({ id }) => id === sizeId);
  // A size without a recipe of its own shows the main one, and later changes to the main recipe
  // show through.
  const recipe = size?.own ?? values.recipe;
  // The first edit under such a size stores a full copy with that edit in own, and from then on
  // the size no longer follows the dish. Passing undefined drops the copy again; the button that
  // does this is rendered only while a size is chosen, so the main recipe is not cleared this way.
  const changeRecipe = (own: TypedRecipe | undefined) =>
    size
      ? change({ sizes: sizes.map((other) => (other.id === size.id ? { ...other, own } : other)) })
      : change({ recipe: own });
  // A dish sold by weight has its stock method and unit locked. The size picker waits until the
  // main recipe has lines. The start date is offered only if the dish had a recipe with lines
  // before and the main recipe now differs from it. RecipeLines is keyed by size, so state kept
  // inside its rows doesn't move from one size to another.
  return (
    <EditorSection
      title="Recipe and stock"
      description={summaryOf(values)}
      isWrong={Boolean(errors.recipe || errors.onHand || errors.cost)}
    >
      <SegmentedChoice
        name="How should stock be deducted?"
        choices={ways}
        chosen={stock}
        onChoose={(next) => change({ stock: next })}
        disabled={disabled || values.weight !== undefined}
      />
      {stock === 'direct' ? (
        <View style={atoms.rowMd}>
          <View style={atoms.fill}>
            <TextField label="Current stock" inputMode="decimal" disabled={disabled} {...text('onHand')} />
          </View>
          <View style={atoms.fill}>
            <TextField
              label="Stock unit"
              placeholder="pcs / bottle / kg"
              value={unit}
              disabled={disabled || values.weight !== undefined}
              onChangeText={(next) => change({ unit: next })}
            />
          </View>
        </View>
      ) : null}
      {stock === 'direct' ? (
        <TextField
          label="Unit Cost (Recommended)"
          placeholder="0.00"
          inputMode="decimal"
          left={<AppText muted>₱</AppText>}
          disabled={disabled}
          {...text('cost')}
        />
      ) : null}
      {stock === 'recipe' ? (
        <>
          {sizes.length > 0 && values.recipe.lines.length > 0 ? (
            <SegmentedChoice
              name="Size"
              choices={[
                { key: '', label: sizeName },
                ...sizes.map(({ id, name }) => ({ key: id, label: name })),
              ]}
              chosen={size?.id ?? ''}
              onChoose={setSizeId}
            />
          ) : null}
          {size ? (
            <View style={atoms.line}>
              <AppText muted variant="caption" style={atoms.fill}>
                {size.own
                  ? fillText('{size} has a recipe of its own.', { size: size.name })
                  : fillText('Made like {size} until you change something here.', { size: sizeName })}
              </AppText>
              {size.own && !disabled ? (
                <KitButton
                  compact
                  tone="quiet"
                  label={fillText('Make it like {size}', { size: sizeName })}
                  onPress={() => changeRecipe(undefined)}
                />
              ) : null}
            </View>
          ) : null}
          <RecipeLines
            key={size?.id ?? ''}
            recipe={recipe}
            price={size?.price ?? values.price}
            scope={scope}
            onChange={changeRecipe}
            disabled={disabled}
          />
          {had && had.lines.length > 0 && !sameRecord(had, values.recipe) ? (
            <DateInput
              label="This recipe applies from"
              placeholder="Now"
              hint="Until that day, the dish is made as before."
              value={values.recipeFrom}
              onChange={(recipeFrom) => change({ recipeFrom })}
            />
          ) : null}
          {values.recipe.lines.length > 0 ? (
            <CheckRow
              label="Cooked ahead in batches: the till sells what is ready"
              checked={values.isCookedAhead}
              disabled={disabled}
              onChange={(isCookedAhead) => change({ isCookedAhead })}
            />
          ) : null}
        </>
      ) : null}
      {errors.recipe ? <AppText style={atoms.danger}>{errors.recipe}</AppText> : null}
    </EditorSection>
  );
}

interface RecipeLinesProps {
  /**
   * May be the dish's main recipe even while a size is chosen, so it must not be changed in place.
   */
  recipe: TypedRecipe;
  price: string;
  scope: BranchScope;
  /**
   * Expects the complete recipe, not just the changed part, because the receiver replaces what it
   * had.
   */
  onChange: (recipe: TypedRecipe) => void;
  disabled: boolean;
}

function RecipeLines({ recipe, price, scope, onChange, disabled }: RecipeLinesProps) {
  const { makes, lines } = recipe;
  // Names the ingredients without a known cost; they are listed under the earnings so that the
  // figure isn't taken for the full cost.
  const { unknown } = costOfRecipe(recipe);
  const earnings = earningsOf(recipe, price);

  return (
    <>
      {lines.map((line) => {
        // Identifies a row by its inventory item instead of its position, so removing one line
        // leaves the state of the rows below with the right ingredient.
        const key = inventoryKey(line);
        // Puts a list in the place of this one line: a single entry replaces it, an empty list
        // removes it. With rice, egg and oil, others([]) on egg leaves rice and oil in order. The
        // line is matched by reference, which works because it comes from the same array.
        const others = (next: TypedIngredient[]) =>
          onChange({ ...recipe, lines: lines.flatMap((other) => (other === line ? next : other)) });
        // While the number of orders is empty, zero or unreadable, the rows reckon with 1, so
        // clearing the field to retype it does not hand them a zero.
        return (
          <IngredientLine
            key={key}
            line={line}
            makes={readNumber(makes) || 1}
            onChange={(part) => others([{ ...line, ...part }])}
            onRemove={() => others([])}
            disabled={disabled}
          />
        );
      })}
      {disabled ? null : (
        <IngredientSearch
          scope={scope}
          known={lines}
          onFound={(line) => onChange({ ...recipe, lines: [...lines, line] })}
        />
      )}
      {lines.length > 0 ? (
        <>
          <TextField
            label="This complete recipe makes how many orders?"
            inputMode="decimal"
            selectTextOnFocus
            value={makes}
            disabled={disabled}
            onChangeText={(next) => onChange({ ...recipe, makes: next })}
            right={<AppText muted>orders</AppText>}
          />
          <View aria-live="polite" style={styles.earnings}>
            {earnings ? <AppText style={styles.figures}>{earnings}</AppText> : null}
            {unknown.length > 0 ? (
              <AppText muted variant="caption">
                {fillText('Without {names}: nobody has said what that costs.', { names: unknown.join(', ') })}
              </AppText>
            ) : null}
          </View>
        </>
      ) : null}
    </>
  );
}

/**
 * Digits of equal width keep the earnings text from shifting sideways while a price or quantity is
 * being typed.
 */
const styles = StyleSheet.create({
  earnings: { gap: 2, padding: spacing.md, borderRadius: radii.md, backgroundColor: colors.accentSoft },
  figures: {
    color: colors.brandDark,
    fontSize: fontSize.subtitle,
    fontWeight: fontWeight.bold,
    fontVariant: ['tabular-nums'],
  },
});
