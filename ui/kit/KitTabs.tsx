export interface KitTabsProps {
  /** Each text is both key and label. */
  tabs: readonly string[];
  active: string;
  onChange: (tab: string) => void;
  accent?: string;
}

export function KitTabs(_props: KitTabsProps) {
  return null;
}
