import { useEffect, useEffectEvent, useRef } from 'react';
import { sanitizeError } from '@/apps/korvel/services/support/userFacingErrors';
import { notify } from '@/platform/device/dialogs';

interface TypedField {
  failedTitle: string;
  save: () => Promise<unknown>;
}

export type TypedFields = ReturnType<typeof useTypedFields>;

/**
 * What stands in fields that are kept one by one, and has yet to be. Leaving a field keeps it, and so does whoever goes on from
 * there: on a phone, a press on a button leaves no field.
 */
export function useTypedFields() {
  const typed = useRef(new Map<string, TypedField>());
  const refused = useRef(new Map<string, TypedField>());
  const keeping = useRef<Promise<unknown>>(Promise.resolve());

  /** Whoever types on meanwhile has not left that field. */
  function keep(fields = typed.current): Promise<unknown> {
    const left = [...fields];
    fields.clear();
    const saveAll = async () => {
      for (const [id, field] of left) {
        try {
          await field.save();
        } catch (error) {
          if (!typed.current.has(id)) refused.current.set(id, field);
          await notify(field.failedTitle, sanitizeError(error));
        }
      }
    };
    keeping.current = keeping.current.then(saveAll);
    return keeping.current;
  }

  const keepAtLast = useEffectEvent(() => void keep());
  useEffect(() => () => keepAtLast(), []);

  return {
    /** Undefined: the field says what is stored. */
    type(id: string, field: TypedField | undefined) {
      refused.current.delete(id);
      if (field) typed.current.set(id, field);
      else typed.current.delete(id);
    },
    leave: () => void keep(),
    /** Whether all of it could be kept. Otherwise the person has read what is wrong. */
    async keepAll(): Promise<boolean> {
      await keep(refused.current);
      await keep();
      return refused.current.size === 0;
    },
  };
}
