import type { ModifierGroup } from '@/apps/korvel/offline/editions/editionRecords';
import type { ChosenModifier, PosProduct } from '@/apps/korvel/offline/pos/types';
import { roundPrice } from '@/platform/values/money';

/** The ids of the chosen options, by the id of their group. */
export type ModifierChoices = Readonly<Record<string, readonly string[]>>;

/**
 * The choices with which a dish starts. A question that must be answered has its first option: most guests
 * take that.
 */
export const usualChoices = (groups: readonly ModifierGroup[]): ModifierChoices =>
  Object.fromEntries(
    groups.map(({ id, required, options }) => [
      id,
      required ? options.slice(0, 1).map((each) => each.id) : [],
    ]),
  );

/** The choices after a press on an option. */
export function chooseModifier(
  choices: ModifierChoices,
  { id, selection, required, maxSelections }: ModifierGroup,
  optionId: string,
): ModifierChoices {
  const chosen = choices[id] ?? [];
  const isChosen = chosen.includes(optionId);
  const others = chosen.filter((each) => each !== optionId);
  if (selection === 'single') {
    return { ...choices, [id]: isChosen && !required ? [] : [optionId] };
  }
  const next = isChosen ? others : [...others, optionId];
  return next.length > (maxSelections ?? next.length) ? choices : { ...choices, [id]: next };
}

/** The first question that still needs an answer. */
export const unansweredGroup = (
  groups: readonly ModifierGroup[],
  choices: ModifierChoices,
): ModifierGroup | undefined => groups.find(({ id, required }) => required && !choices[id]?.length);

export const chosenModifiers = (
  groups: readonly ModifierGroup[],
  choices: ModifierChoices,
): ChosenModifier[] =>
  groups.flatMap(({ id, options }) =>
    options
      .filter((option) => choices[id]?.includes(option.id))
      .map(({ id: optionId, name, priceDelta, recipeDeltas }) => ({
        id: optionId,
        name,
        priceDelta: priceDelta || 0,
        recipeDeltas,
      })),
  );

/** The product as it was ordered: "large, extra shot" has a price of its own. */
export function withModifiers<P extends PosProduct>(product: P, modifiers: ChosenModifier[]): P {
  const added = modifiers.reduce((sum, { priceDelta }) => sum + priceDelta, 0);
  const priceOf = (price: number) => Math.max(0, roundPrice(price + added));
  return {
    ...product,
    price: priceOf(product.price),
    retailPrice: priceOf(product.retailPrice ?? product.price),
    wholesalePrice: product.wholesalePrice && priceOf(product.wholesalePrice),
    wholesaleTiers: product.wholesaleTiers?.map((tier) => ({
      ...tier,
      unitPrice: Math.max(0, roundPrice(tier.unitPrice + added * (tier.baseUnitQuantity ?? 1))),
    })),
    selectedModifiers: modifiers.length > 0 ? modifiers : undefined,
  };
}
