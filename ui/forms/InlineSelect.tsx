import type { SelectOption } from './selectOption';

export interface InlineSelectProps {
  options: readonly SelectOption[];
  selectedKey: string;
  onSelect: (key: string) => void;
  minWidth?: number;
  compact?: boolean;
}

export function InlineSelect(_props: InlineSelectProps) {
  return null;
}
