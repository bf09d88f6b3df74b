import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { AccessibilityInfo, Platform } from 'react-native';
import type { FormErrors } from '@/apps/korvel/services/support/userFacingErrors';
import type { FieldHandle } from '@/ui/forms/useFieldNote';
import { useVisibleText } from '@/ui/language/useVisibleText';

export interface FieldsOptions<Values> {
  /** The first values of the fields, in the order in which they stand: the first wrong one gets the focus. */
  start: Values;
  /** A sentence for each wrong field, which says what to put there. */
  check?: (values: Values) => FormErrors<Values>;
  /** Called when the keyboard sends the form from its last field. */
  onSubmit?: () => void;
  onChange?: () => void;
}

/** A typed text can also tell whether somebody types in it. */
export interface Field extends FieldHandle {
  isFocused?: () => boolean;
  blur?: () => void;
}

type TextName<Values> = {
  [Name in keyof Values]-?: Values[Name] extends string | undefined ? Name : never;
}[keyof Values];

export type Fields<Values extends object> = ReturnType<typeof useFields<Values>>;

/**
 * Keeps what the fields of a form hold, and what is wrong with them: told from the moment it is sent until it
 * is right.
 */
export function useFields<Values extends object>({
  start,
  check,
  onSubmit,
  onChange,
}: FieldsOptions<Values>) {
  const [values, setValues] = useState(start);
  const [marked, setMarked] = useState<ReadonlyArray<keyof Values>>([]);
  /** Errors that only the service knew, until the field changes. */
  const [refused, setRefused] = useState<FormErrors<Values>>({});
  // A new one for each press, also when the same field is still wrong.
  const [wrong, setWrong] = useState<{ name: keyof Values }>();
  const fields = useRef(new Map<keyof Values, Field>());
  const say = useVisibleText();
  const names = Object.keys(start) as Array<keyof Values>;

  const found: FormErrors<Values> = marked.length > 0 ? (check?.(values) ?? {}) : {};
  const errors: FormErrors<Values> = { ...refused };
  for (const name of marked) errors[name] = found[name];

  // By now the field says what is wrong with it, which a screen reader reads out with its name.
  const enter = useEffectEvent((name: keyof Values) => {
    const field = fields.current.get(name);
    if (!field?.isFocused?.()) field?.focus();
    else if (Platform.OS !== 'web') AccessibilityInfo.announceForAccessibility(say(errors[name] ?? ''));
    else {
      field.blur?.();
      field.focus();
    }
  });
  useEffect(() => {
    if (wrong) enter(wrong.name);
  }, [wrong]);

  function change(part: Partial<Values>) {
    onChange?.();
    setValues((current) => ({ ...current, ...part }));
    const settled = Object.keys(part).map((name) => [name, undefined]);
    setRefused((current) => ({ ...current, ...Object.fromEntries(settled) }));
  }

  /** Leads to the first of them; false when there is none. */
  function lead(wrongOnes: FormErrors<Values>): boolean {
    const isWrong = (name: keyof Values) => Boolean(wrongOnes[name]);
    // A field that holds nothing at first may not be among the names.
    const name = names.find(isWrong) ?? (Object.keys(wrongOnes) as Array<keyof Values>).find(isWrong);
    if (name !== undefined) setWrong({ name });
    return name !== undefined;
  }

  function register(name: keyof Values, field: Field | null) {
    if (field) fields.current.set(name, field);
    else fields.current.delete(name);
  }

  /** The keyboard's own key goes on to the next text, and from the form's last field it sends the form. */
  function goOn(from: keyof Values) {
    const next = names.slice(names.indexOf(from) + 1).find((name) => fields.current.get(name)?.isFocused);
    if (next !== undefined) fields.current.get(next)?.focus();
    else if (from === names.at(-1)) onSubmit?.();
  }

  /** Props for a `TextField` of several lines. */
  const longText = (name: TextName<Values>) => ({
    value: (values[name] ?? '') as string,
    onChangeText: (text: string) => change({ [name]: text } as Partial<Values>),
    error: errors[name],
    ref: (field: Field | null) => register(name, field),
  });

  return {
    values,
    errors,
    change,
    register,
    /** Whether the form can be sent. Otherwise its wrong fields say so, and the first one gets the focus. */
    areRight(): boolean {
      const wrongOnes: FormErrors<Values> = check?.(values) ?? {};
      setRefused({});
      setMarked((Object.keys(wrongOnes) as Array<keyof Values>).filter((name) => wrongOnes[name]));
      return !lead(wrongOnes);
    },
    /** Shows what the service found. False when some of it is about a field that the form does not have. */
    refuse(wrongOnes: FormErrors<Values>): boolean {
      setRefused(wrongOnes);
      lead(wrongOnes);
      const isOwn = (name: keyof Values) => name in values || fields.current.has(name);
      return (Object.keys(wrongOnes) as Array<keyof Values>).every((name) => !wrongOnes[name] || isOwn(name));
    },
    restart(next: Values) {
      setValues(next);
      setMarked([]);
      setRefused({});
    },
    /** Props for a `TextField` of one line. */
    text: (name: TextName<Values>) => ({
      ...longText(name),
      returnKeyType: name === names.at(-1) ? ('done' as const) : ('next' as const),
      submitBehavior: 'submit' as const,
      onSubmitEditing: () => goOn(name),
    }),
    longText,
    /** Props for a date or a time. */
    choice: <Name extends keyof Values>(name: Name) => ({
      value: values[name],
      onChange: (value: Values[Name]) => change({ [name]: value } as unknown as Partial<Values>),
      error: errors[name],
      ref: (field: Field | null) => register(name, field),
    }),
    /** Props for a selector. */
    selection: (name: TextName<Values>) => ({
      selectedKey: (values[name] ?? '') as string,
      onSelect: (key: string) => change({ [name]: key } as Partial<Values>),
      error: errors[name],
      ref: (field: Field | null) => register(name, field),
    }),
  };
}
