export interface NotebookTabItem {
  /** Unique among the tabs. */
  key: string;
  label: string;
  /** Not shown when empty or zero. */
  badge?: string | number;
}

export interface NotebookTabsProps {
  items: readonly NotebookTabItem[];
  active: string;
  onChange: (key: string) => void;
  accent?: string;
  /** Hangs a lip under the strip, so that the tabs read as the top of the card below. */
  connectToNext?: boolean;
  /** All tabs share the width. */
  fitAll?: boolean;
}

export function NotebookTabs(_props: NotebookTabsProps) {
  return null;
}
