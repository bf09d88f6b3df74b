import { AdaptiveOptionSelector } from '@/ui/forms/AdaptiveOptionSelector';
import type { SelectOption } from '@/ui/forms/selectOption';

export interface ChoiceFieldProps {
  label: string;
  options: readonly SelectOption[];
  value: string;
  onChange: (value: string) => void;
  /** Takes what was typed when no option is it. */
  onCreate?: (label: string) => void;
  placeholder?: string;
  disabled?: boolean;
}

/** A searched list under its label, as high as the text fields beside it. */
export function ChoiceField({
  label,
  options,
  value,
  onChange,
  onCreate,
  placeholder,
  disabled,
}: ChoiceFieldProps) {
  return (
    <AdaptiveOptionSelector
      label={label}
      options={options}
      selectedKey={value}
      onSelect={onChange}
      allowCreate={onCreate !== undefined}
      onCreateOption={onCreate}
      placeholder={placeholder}
      disabled={disabled}
      minWidth={0}
    />
  );
}
