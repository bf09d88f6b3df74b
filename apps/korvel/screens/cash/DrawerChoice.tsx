import type { CashDrawer } from '@/apps/korvel/offline/cash/records';
import { dateFormat } from '@/platform/values/dateFormat';
import { AdaptiveOptionSelector } from '@/ui/forms/AdaptiveOptionSelector';

const timeText = dateFormat('en-PH', {
  timeZone: 'Asia/Manila',
  month: 'short',
  day: 'numeric',
  hour: 'numeric',
  minute: '2-digit',
});

/** Tills have no names of their own: whoever opened one says which it is. */
const nameOf = ({ cashierName, openedAt }: CashDrawer) =>
  [cashierName, openedAt && timeText.format(new Date(openedAt))].filter(Boolean).join(' · ') || 'Other till';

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
