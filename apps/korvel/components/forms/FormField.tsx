import { type ReactNode, useEffect, useEffectEvent, useRef } from 'react';
import { StyleSheet, View } from 'react-native';
import { AppText } from '@/ui/AppText';
import { useScrollToField } from '@/ui/forms/FieldScroller';
import { colors } from '@/ui/tokens';
import type { Form } from './useForm';

export interface FormFieldProps<Values extends object, Name extends keyof Values> {
  form: Form<Values>;
  name: Name;
  children: (field: { value: Values[Name]; onChange: (value: Values[Name]) => void }) => ReactNode;
}

/** A date, a choice or a picture of a form, with what is wrong about it. Texts are a `TextField` with `form.text`. */
export function FormField<Values extends object, Name extends keyof Values>({
  form,
  name,
  children,
}: FormFieldProps<Values, Name>) {
  const { values, errors, change, register } = form;
  const place = useRef<View>(null);
  const scrollTo = useScrollToField();
  const error = errors[name];

  const focus = useEffectEvent(() => {
    if (place.current) scrollTo(place.current);
  });
  const enter = useEffectEvent(register);
  useEffect(() => {
    enter(name, { focus: () => focus() });
    return () => enter(name, null);
  }, [name]);

  return (
    <View ref={place} style={styles.column}>
      {children({ value: values[name], onChange: (value) => change({ [name]: value } as never) })}
      {error ? (
        <AppText aria-live="polite" style={styles.error}>
          {error}
        </AppText>
      ) : null}
    </View>
  );
}

const styles = StyleSheet.create({
  column: { gap: 5, minWidth: 0 },
  error: { color: colors.danger, fontSize: 12, lineHeight: 16 },
});
