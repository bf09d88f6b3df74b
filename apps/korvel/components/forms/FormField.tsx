import { type ReactNode, useEffect, useEffectEvent, useRef } from 'react';
import { StyleSheet, View } from 'react-native';
import { noFocusRing } from '@/ui/focusRing';
import { type FieldHandle, usePressedFieldNote } from '@/ui/forms/useFieldNote';
import type { Fields } from './useFields';

export interface FormFieldProps<Values extends object, Name extends keyof Values> {
  form: Pick<Fields<Values>, 'values' | 'errors' | 'change' | 'register'>;
  name: Name;
  children: (field: { value: Values[Name]; onChange: (value: Values[Name]) => void }) => ReactNode;
}

/**
 * Shows the error of a control that has no place for one: a picture or a row of chips. Everything else takes
 * `form.text` or `form.choice`.
 */
export function FormField<Values extends object, Name extends keyof Values>({
  form,
  name,
  children,
}: FormFieldProps<Values, Name>) {
  const { values, errors, change, register } = form;
  const handle = useRef<FieldHandle>(null);
  const { place, control, spoken, note } = usePressedFieldNote({ error: errors[name], ref: handle });

  const enter = useEffectEvent(register);
  useEffect(() => {
    enter(name, { focus: () => handle.current?.focus() });
    return () => enter(name, null);
  }, [name]);

  return (
    <View ref={place} style={styles.column}>
      <View ref={control} role="group" tabIndex={-1} {...spoken} style={noFocusRing}>
        {children({ value: values[name], onChange: (value) => change({ [name]: value } as never) })}
      </View>
      {note}
    </View>
  );
}

const styles = StyleSheet.create({ column: { gap: 5, minWidth: 0 } });
