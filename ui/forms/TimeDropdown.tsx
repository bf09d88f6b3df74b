export interface TimeDropdownProps {
  label?: string;
  /** "HH:MM" on the 24-hour clock, or the empty text for no time. */
  value: string;
  onChange: (value: string) => void;
  placeholder?: string;
  allowClear?: boolean;
  compact?: boolean;
}

export function TimeDropdown(_props: TimeDropdownProps) {
  return null;
}
