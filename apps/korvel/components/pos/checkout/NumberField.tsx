import { useState } from 'react';
import { TextField } from '@/ui/forms/TextField';

interface NumberFieldProps {
  label: string;
  /** Absent: the field is empty. */
  value: number | undefined;
  read: (text: string) => number;
  /** `typed` is empty where nothing is said, and not 0. */
  onChange: (value: number, typed: string) => void;
  placeholder?: string;
}

/** Keeps "12." as it is typed, where the number alone would lose the point. */
export function NumberField({ label, value, read, onChange, placeholder }: NumberFieldProps) {
  const [typed, setTyped] = useState<string>();
  const isTyped = typed !== undefined && read(typed) === (value ?? 0);
  return (
    <TextField
      label={label}
      placeholder={placeholder}
      inputMode="decimal"
      selectTextOnFocus
      value={isTyped ? typed : (value?.toString() ?? '')}
      onChangeText={(text) => {
        const kept = text.replace(/[^\d.]/g, '');
        const next = read(kept);
        // A second point is no part of a number.
        if (Number.isNaN(next)) return;
        setTyped(kept);
        onChange(next, kept);
      }}
    />
  );
}
