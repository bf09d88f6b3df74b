import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import { conversionTo } from '@/apps/korvel/offline/inventory/conversionTo';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { readNumber } from '@/apps/korvel/services/catalog/validateProductEditorValue';
import { fillText } from '@/platform/values/filledText';
import { AppText } from '@/ui/AppText';

export interface PricesInNewUnitProps {
  scope: BranchScope;
  productId: string;
  /** The unit in which the product is stored, and the one that is chosen for it. */
  from: string;
  unit: string;
  /** As it stands in the form since it was opened. */
  price: string;
}

/** Says what becomes of the prices of a product that gets another unit. */
export function PricesInNewUnit({ scope, productId, from, unit, price }: PricesInNewUnitProps) {
  const { state, value: conversion } = useLoaded({
    of: [scope, productId, unit],
    load: () => conversionTo(scope, { productId }, { unit }),
  });
  if (state === 'loading' || conversion?.factor === 1) return null;
  return (
    <AppText role="status">
      {conversion
        ? fillText('The prices go along: one {unit} is ₱{price}. Type another, and that holds.', {
            unit,
            price: String(conversion.quantity(readNumber(price))),
          })
        : fillText(
            'The app cannot convert {from} to {unit}. Look whether the prices are right for one {unit}.',
            { unit, from },
          )}
    </AppText>
  );
}
