/*
 * Switches the selected dishes between being sold by the kilo and by the order. The button opens a
 * choice, and the choice saves the whole selection in one call while the button shows as busy.
 */
import { useState } from 'react';
import { sayFailure } from '@/apps/korvel/components/forms/sayFailure';
import type { Selection } from '@/apps/korvel/components/lists/useSelection';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { sellByWeight } from '@/apps/korvel/services/kitchen/menu/sellByWeight';
import { KitButton } from '@/ui/kit/KitButton';
import { ChoiceMenu } from '@/ui/lists/ChoiceMenu';
import { useAction } from '@/ui/useAction';

/**
 * The label doubles as the key of the choice, so the two must differ.
 */
const WAYS = [
  { isWeighed: true, label: 'By the kilo: the price is that of one' },
  { isWeighed: false, label: 'By the order' },
];

/** Lechon, ulam and cakes go onto the scale, many of them at once. */
export function SellByWeight({ scope, selection }: { scope: BranchScope; selection: Selection }) {
  const [isOpen, setOpen] = useState(false);
  const { action, act } = useAction<'sell'>(sayFailure('Bulk update failed'));
  return (
    <>
      <KitButton
        compact
        tone="secondary"
        label="Sell by weight"
        busy={action !== null}
        onPress={() => setOpen(true)}
      />
      <ChoiceMenu
        visible={isOpen}
        title="Sell by weight"
        closeName="Close"
        onClose={() => setOpen(false)}
        choices={WAYS.map(({ isWeighed, label }) => ({
          key: label,
          label,
          onPress() {
            setOpen(false);
            // The ids are copied when the choice is pressed. The selection is cleared only after
            // saving succeeds, so a failure leaves the same dishes selected for another try.
            void act('sell', async () => {
              await sellByWeight(scope, [...selection.ids], isWeighed);
              selection.clear();
            });
          },
        }))}
      />
    </>
  );
}
