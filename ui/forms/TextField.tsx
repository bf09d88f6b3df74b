import type { ReactNode, Ref } from 'react';
import type { TextInput, TextInputProps } from 'react-native';

export interface TextFieldProps extends Omit<TextInputProps, 'style'> {
  label?: string;
  required?: boolean;
  /** A sentence under the field that tells what to put in it. */
  hint?: string;
  /** What is wrong with the value; takes the hint's place. */
  error?: string;
  disabled?: boolean;
  /** Inside the field, before and after the text. */
  left?: ReactNode;
  right?: ReactNode;
  ref?: Ref<TextInput>;
}

export function TextField(_props: TextFieldProps) {
  return null;
}
