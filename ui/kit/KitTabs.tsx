import { NotebookTabs } from './NotebookTabs';

export interface KitTabsProps {
  /** Each text is both key and label. */
  tabs: readonly string[];
  active: string;
  onChange: (tab: string) => void;
  accent?: string;
}

export function KitTabs({ tabs, active, onChange, accent }: KitTabsProps) {
  const items = tabs.map((tab) => ({ key: tab, label: tab }));
  return <NotebookTabs items={items} active={active} onChange={onChange} accent={accent} />;
}
