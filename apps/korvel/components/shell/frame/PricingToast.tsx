/*
 * Listens for price updates in the workspace and tells the user what came of them. An
 * authoritative update that reached items shows a passing note; one that isn't authoritative opens
 * a dialog that explains who decides the price and offers ways to change that. Goods in other
 * units are reported separately, before either. The subscription lasts as long as the component is
 * mounted.
 */
import { useEffect, useRef, useState } from 'react';
import { pushRoute } from '@/apps/korvel/components/shell/openRoute';
import { useSwitchBranch } from '@/apps/korvel/components/workspace/useSwitchBranch';
import {
  subscribeWorkspacePricingUpdates,
  UNLIKE_UNITS,
  unlikeUnitsText,
  type WorkspacePricingUpdate,
} from '@/apps/korvel/services/catalog/workspacePricingUpdates';
import { notify, showDialog } from '@/platform/device/dialogs';
import { fillText } from '@/platform/values/filledText';
import { useKeyedText } from '@/ui/language/useVisibleText';
import { PassingNote } from '@/ui/PassingNote';

/**
 * Empty parts are dropped with their separator. An item "Rice" with 3 updates in branches A and B
 * gives "Rice · 3 …  · A, B"; without a name the text begins with the count.
 */
function describe(
  { itemName, updatedItems, branchNames }: WorkspacePricingUpdate,
  t: (key: string) => string,
) {
  const count = `${updatedItems} ${t(updatedItems === 1 ? 'matching_item' : 'matching_items')}`;
  return [itemName, count, branchNames.join(', ')].filter(Boolean).join(' · ');
}

/** Why a price that was typed did not stay, with the way to what would let it. */
async function sayWhoDecides(
  { itemName: name }: WorkspacePricingUpdate,
  switchTo: ReturnType<typeof useSwitchBranch>['switchTo'],
) {
  const { ownPricesNeed } = await import('@/apps/korvel/services/settings/ownPrices');
  // If the needs can't be read, the list is empty and the dialog still explains the price, with OK
  // as its one choice.
  const needs = await ownPricesNeed().catch(() => []);
  const need = await showDialog<(typeof needs)[number] | null>({
    title: name ? 'The main branch decides this price' : 'The main branch decides these prices',
    message: name
      ? fillText(
          '{name} costs here what it costs in the main branch. Change it there, or give this branch its own prices in Settings.',
          { name },
        )
      : 'Goods cost here what they cost in the main branch. Change them there, or give this branch its own prices in Settings.',
    choices: [
      ...needs.map((value) => ({ label: value.label, value })),
      { label: 'OK', value: null, style: 'cancel' as const },
    ],
    dismissValue: null,
  });
  // OK and dismissal both answer null and go nowhere. A need with `at` has to switch there along
  // with its route; one without it just opens the route.
  if (need?.at) switchTo(need.at, need.route);
  else if (need) pushRoute(need.route);
}

export function PricingToast({ bottom }: { bottom: number }) {
  const t = useKeyedText();
  // Updates are appended and not replaced, because the length of the list serves as the note's
  // key.
  const [updates, setUpdates] = useState<readonly WorkspacePricingUpdate[]>([]);
  const { switchTo } = useSwitchBranch();
  // The effect below subscribes once and would keep the `switchTo` of the first render. The ref is
  // renewed on each render, so the dialog gets the current one.
  const latest = useRef(switchTo);
  latest.current = switchTo;
  // With one branch a new price reaches nobody else, and there is nothing to tell.
  useEffect(
    () =>
      subscribeWorkspacePricingUpdates((next) => {
        const { authoritative, inOtherUnits } = next;
        if (authoritative && inOtherUnits.length > 0)
          void notify(UNLIKE_UNITS, unlikeUnitsText(inOtherUnits));
        // Stands after the notice on units: an update may have changed nothing and still have
        // goods to report.
        if (next.updatedItems === 0) return;
        if (authoritative) setUpdates((before) => [...before, next]);
        else void sayWhoDecides(next, latest.current);
      }),
    [],
  );
  // Just the newest is shown. Its key, the list's length, grows with each one, so a second update
  // with the same text still mounts a fresh note with its own 8 seconds.
  const update = updates.at(-1);
  if (!update) return null;
  return (
    <PassingNote
      key={updates.length}
      title="Workspace pricing updated"
      text={describe(update, t)}
      bottom={bottom}
      shownForMs={8000}
    />
  );
}
