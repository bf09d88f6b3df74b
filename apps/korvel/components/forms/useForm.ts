import { useState } from 'react';
import { sameRecord } from '@/apps/korvel/offline/sync/sameRecord';
import {
  classifyUserFacingError,
  type UserFacingError,
  WrongFields,
} from '@/apps/korvel/services/support/userFacingErrors';
import { useAction } from '@/ui/useAction';
import { useUnsavedChanges } from './unsavedChanges';
import { type FieldsOptions, useFields } from './useFields';

export interface FormOptions<Values> extends Omit<FieldsOptions<Values>, 'onSubmit' | 'onChange'> {
  /**
   * Reads what the fields would hold if the form were opened now. Somebody else may have changed the record
   * since: whatever was not changed in the form is saved as they left it.
   */
  latest?: () => Values | undefined | Promise<Values | undefined>;
  /** `changed` is what was changed in the form. */
  save: (values: Values, changed: Partial<Values>) => Promise<unknown>;
  /** The title of the failure when saving fails. */
  failedTitle?: string;
  /** Goes on from the form, which holds nothing back any more. */
  onSaved?: () => void;
}

export type Form<Values extends object> = ReturnType<typeof useForm<Values>>;

/** The fields of one form, saving them once, and nobody leaving them unsaved by mistake. */
export function useForm<Values extends object>({
  start,
  check,
  latest,
  save,
  onSaved,
  failedTitle = 'This was not saved.',
}: FormOptions<Values>) {
  const fields = useFields({ start, check, onSubmit: () => void submit(), onChange: hold });
  const { values } = fields;
  const [kept, setKept] = useState(start);
  const [failure, setFailure] = useState<UserFacingError | null>(null);
  const { action, act } = useAction<'save'>();
  const isChanged = !sameRecord(values, kept);
  const guard = useUnsavedChanges(isChanged);

  function hold() {
    guard.hold();
  }

  function submit() {
    return act('save', async () => {
      setFailure(null);
      if (!fields.areRight()) return;
      try {
        const changed = Object.fromEntries(
          Object.entries(values).filter(([name, value]) => !sameRecord(value, kept[name as keyof Values])),
        ) as Partial<Values>;
        await save({ ...values, ...(await latest?.()), ...changed }, changed);
      } catch (error) {
        const isToldThere = error instanceof WrongFields && fields.refuse(error.errors);
        if (!isToldThere) setFailure(classifyUserFacingError(error, failedTitle));
        return;
      }
      setKept(values);
      guard.release();
      onSaved?.();
    });
  }

  return {
    ...fields,
    submit,
    isSaving: action !== null,
    isChanged,
    /** The error that belongs to no field. */
    failure,
    dismissFailure: () => setFailure(null),
    /** Begins anew with these values: those of a record that has just been read. */
    restart(next: Values) {
      setKept(next);
      fields.restart(next);
    },
    /** Closes a form that lies over its screen, after the question that changes ask for. */
    leave: guard.leave,
  };
}
