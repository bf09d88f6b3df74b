import { NotebookTabs } from './NotebookTabs';

export interface KitTabsProps {
  /** Each text is both key and label. */
  tabs: readonly string[];
  active: string;
  onChange: (tab: string) => void;
  accent?: string;
  /** False where no paper lies below that the open tab could belong to. */
  connectToNext?: boolean;
}

export function KitTabs({ tabs, active, onChange, accent, connectToNext }: KitTabsProps) {
  const items = tabs.map((tab) => ({ key: tab, label: tab }));
  return (
    <NotebookTabs
      items={items}
      active={active}
      onChange={onChange}
      accent={accent}
      connectToNext={connectToNext}
    />
  );
}
