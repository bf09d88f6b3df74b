export interface DateInputProps {
  label?: string;
  /** "YYYY-MM-DD", or the empty text for no date. */
  value: string;
  onChange: (value: string) => void;
  placeholder?: string;
  required?: boolean;
  allowClear?: boolean;
  compact?: boolean;
  micro?: boolean;
}

export function DateInput(_props: DateInputProps) {
  return null;
}
