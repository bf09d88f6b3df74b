import { nameOfDrawer } from '@/apps/korvel/components/cash/openDrawers';
import type { CashDrawer } from '@/apps/korvel/offline/cash/types';
import { AdaptiveOptionSelector } from '@/ui/forms/AdaptiveOptionSelector';
import { useVisibleText } from '@/ui/language/useVisibleText';

export interface DrawerChoiceProps {
  drawers: readonly CashDrawer[];
  /** The till that this device works as. */
  ownUnit: string;
  chosen: string;
  onChoose: (till: string) => void;
  /** The key that stands for all of them. */
  all: string;
}

/** Shown where a branch has several tills. */
export function DrawerChoice({ drawers, ownUnit, chosen, onChoose, all }: DrawerChoiceProps) {
  const say = useVisibleText();
  if (drawers.length < 2) return null;
  return (
    <AdaptiveOptionSelector
      accessibilityLabel="Drawer"
      options={[
        { key: all, label: 'All drawers' },
        ...drawers.map((drawer) => ({
          key: drawer.posUnitId ?? '',
          label: nameOfDrawer(drawer, drawer.posUnitId === ownUnit && say('This device')),
        })),
      ]}
      selectedKey={chosen}
      onSelect={onChoose}
    />
  );
}
