import { useEffect, useRef, useState } from 'react';
import { StyleSheet, View } from 'react-native';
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
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { useKeyedText } from '@/ui/language/useVisibleText';
import { Tappable } from '@/ui/Tappable';
import { colors, fontSize, fontWeight, radii, shadows, spacing } from '@/ui/tokens';

const shownForMs = 8000;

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
  if (need?.at) switchTo(need.at, need.route);
  else if (need) pushRoute(need.route);
}

export function PricingToast({ bottom }: { bottom: number }) {
  const t = useKeyedText();
  const [update, setUpdate] = useState<WorkspacePricingUpdate | null>(null);
  const { switchTo } = useSwitchBranch();
  const latest = useRef(switchTo);
  latest.current = switchTo;
  // With one branch a new price reaches nobody else, and there is nothing to tell.
  useEffect(
    () =>
      subscribeWorkspacePricingUpdates((next) => {
        const { authoritative, inOtherUnits } = next;
        if (authoritative && inOtherUnits.length > 0)
          void notify(UNLIKE_UNITS, unlikeUnitsText(inOtherUnits));
        if (next.updatedItems === 0) return;
        if (authoritative) setUpdate(next);
        else void sayWhoDecides(next, latest.current);
      }),
    [],
  );
  useEffect(() => {
    if (!update) return;
    const timer = setTimeout(() => setUpdate(null), shownForMs);
    return () => clearTimeout(timer);
  }, [update]);

  if (!update) return null;
  return (
    <View pointerEvents="box-none" style={[styles.layer, { bottom }]}>
      <Tappable aria-label="Workspace pricing updated" onPress={() => setUpdate(null)} style={styles.toast}>
        <View style={styles.mark}>
          <AppText translate={false} style={styles.check}>
            ✓
          </AppText>
        </View>
        <View role="status" style={atoms.fill}>
          <AppText style={styles.title}>Workspace pricing updated</AppText>
          <AppText translate={false} numberOfLines={2} style={styles.text}>
            {describe(update, t)}
          </AppText>
        </View>
      </Tappable>
    </View>
  );
}

const styles = StyleSheet.create({
  layer: { position: 'absolute', right: 0, left: 0, zIndex: 30, alignItems: 'center' },
  toast: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: spacing.md,
    width: '92%',
    maxWidth: 420,
    padding: spacing.md,
    borderRadius: radii.lg,
    borderWidth: 1,
    borderColor: colors.borderStrong,
    backgroundColor: colors.surface,
    ...shadows.drawer,
  },
  mark: {
    width: 34,
    height: 34,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: radii.pill,
    backgroundColor: colors.successSoft,
  },
  check: { color: colors.success, fontWeight: fontWeight.bold },
  title: { color: colors.text, fontSize: fontSize.bodyLarge, fontWeight: fontWeight.semibold },
  text: { color: colors.textMuted, fontSize: fontSize.body, lineHeight: 18 },
});
