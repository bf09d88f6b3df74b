import type { SelectOption } from './selectOption';

export interface AdaptiveOptionSelectorProps {
  options: readonly SelectOption[];
  selectedKey?: string;
  /** A list, even an empty one, makes the selector multiple-choice. */
  selectedKeys?: readonly string[];
  onSelect?: (key: string) => void;
  onSelectionChange?: (keys: string[]) => void;
  placeholder?: string;
  accessibilityLabel?: string;
  minWidth?: number;
  disabled?: boolean;
  /** Offers to create an option from the search text; the caller adds and selects it. */
  allowCreate?: boolean;
  onCreateOption?: (label: string) => void;
  compact?: boolean;
}

export function AdaptiveOptionSelector(_props: AdaptiveOptionSelectorProps) {
  return null;
}
