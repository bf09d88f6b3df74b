import { useEffect, useRef, useState } from 'react';
import { sameRecord } from '@/apps/korvel/offline/sync/sameRecord';
import {
  classifyUserFacingError,
  type FormErrors,
  type UserFacingError,
  WrongFields,
} from '@/apps/korvel/services/support/userFacingErrors';
import { useAction } from '@/ui/useAction';
import { leaveForms, useUnsavedChanges } from './unsavedChanges';

export interface FormOptions<Values> {
  /** What the fields hold at first, in the order in which they stand: the first wrong one gets the focus. */
  start: Values;
  /** A sentence for each wrong field, which says what to put there. */
  check?: (values: Values) => FormErrors<Values>;
  save: (values: Values) => Promise<unknown>;
  /** What it is called when that fails. */
  failedTitle?: string;
  /** To go on from the form, which holds nothing back any more. */
  onSaved?: () => void;
}

interface Focusable {
  focus: () => void;
  /** Of texts alone. */
  isFocused?: () => boolean;
}

type TextName<Values> = {
  [Name in keyof Values]-?: Values[Name] extends string | undefined ? Name : never;
}[keyof Values];

export type Form<Values extends object> = ReturnType<typeof useForm<Values>>;

/** The fields of one form: what they hold, what is wrong with it, and saving it once. */
export function useForm<Values extends object>({
  start,
  check,
  save,
  onSaved,
  failedTitle = 'This was not saved.',
}: FormOptions<Values>) {
  const [kept, setKept] = useState(start);
  const [values, setValues] = useState(start);
  const [errors, setErrors] = useState<FormErrors<Values>>({});
  const [failure, setFailure] = useState<UserFacingError | null>(null);
  // A new one for each press, also when the same field is still wrong.
  const [wrong, setWrong] = useState<{ name: keyof Values }>();
  const fields = useRef(new Map<keyof Values, Focusable>());
  const names = Object.keys(start) as Array<keyof Values>;
  const { action, act } = useAction<'save'>();
  const isChanged = !sameRecord(values, kept);
  const guard = useUnsavedChanges(isChanged);

  // By now the field says what is wrong with it, which a screen reader reads out with its name.
  useEffect(() => {
    if (wrong) fields.current.get(wrong.name)?.focus();
  }, [wrong]);

  function change(part: Partial<Values>) {
    guard.hold();
    setValues((current) => ({ ...current, ...part }));
    const settled = Object.keys(part).map((name) => [name, undefined]);
    setErrors((current) => ({ ...current, ...Object.fromEntries(settled) }));
  }

  function show(found: FormErrors<Values>): boolean {
    setErrors(found);
    // A field that holds nothing at first may not be among the names.
    const isWrong = (name: keyof Values) => Boolean(found[name]);
    const name = names.find(isWrong) ?? (Object.keys(found) as Array<keyof Values>).find(isWrong);
    if (name !== undefined) setWrong({ name });
    return name !== undefined;
  }

  const submit = () =>
    act('save', async () => {
      setFailure(null);
      if (show(check?.(values) ?? {})) return;
      try {
        await save(values);
      } catch (error) {
        if (error instanceof WrongFields) show(error.errors);
        else setFailure(classifyUserFacingError(error, failedTitle));
        return;
      }
      setKept(values);
      guard.release();
      onSaved?.();
    });

  function register(name: keyof Values, field: Focusable | null) {
    if (field) fields.current.set(name, field);
    else fields.current.delete(name);
  }

  /** The keyboard's own key goes on to the next text, and from the form's last field it saves. */
  function goOn(from: keyof Values) {
    const next = names.slice(names.indexOf(from) + 1).find((name) => fields.current.get(name)?.isFocused);
    if (next !== undefined) fields.current.get(next)?.focus();
    else if (from === names.at(-1)) void submit();
  }

  /** For a `TextField` of several lines. */
  const longText = (name: TextName<Values>) => ({
    value: (values[name] ?? '') as string,
    onChangeText: (text: string) => change({ [name]: text } as Partial<Values>),
    error: errors[name],
    ref: (field: Focusable | null) => register(name, field),
  });

  return {
    values,
    errors,
    change,
    submit,
    isSaving: action !== null,
    isChanged,
    /** What went wrong with no field of its own. */
    failure,
    dismissFailure: () => setFailure(null),
    /** Begins anew with these values: those of a record that has just been read. */
    restart(next: Values) {
      setKept(next);
      setValues(next);
      setErrors({});
    },
    /** Closes a form that lies over its screen, after the question that changes ask for. */
    leave: leaveForms,
    register,
    /** For a `TextField` of one line. */
    text: (name: TextName<Values>) => ({
      ...longText(name),
      returnKeyType: name === names.at(-1) ? ('done' as const) : ('next' as const),
      submitBehavior: 'submit' as const,
      onSubmitEditing: () => goOn(name),
    }),
    longText,
  };
}
