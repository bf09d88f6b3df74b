import type { CashDrawer } from '@/apps/korvel/offline/cash/records';
import { nearTimeText } from '@/platform/values/timeTexts';
import { AdaptiveOptionSelector } from '@/ui/forms/AdaptiveOptionSelector';

/** Tills have no names of their own: whoever opened one says which it is. */
const nameOf = ({ cashierName, openedAt }: CashDrawer) =>
  [cashierName, openedAt && nearTimeText(openedAt)].filter(Boolean).join(' · ') || 'Other till';

export interface DrawerChoiceProps {
  drawers: readonly CashDrawer[];
  chosen: string;
  onChoose: (till: string) => void;
  /** The key that stands for all of them. */
  all: string;
}

/** Shown where a branch has several tills. */
export function DrawerChoice({ drawers, chosen, onChoose, all }: DrawerChoiceProps) {
  if (drawers.length < 2) return null;
  return (
    <AdaptiveOptionSelector
      accessibilityLabel="Drawer"
      options={[
        { key: all, label: 'All drawers' },
        ...drawers.map((drawer) => ({ key: drawer.posUnitId ?? '', label: nameOf(drawer) })),
      ]}
      selectedKey={chosen}
      onSelect={onChoose}
    />
  );
}
