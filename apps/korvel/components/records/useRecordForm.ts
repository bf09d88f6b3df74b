import { useForm } from '@/apps/korvel/components/forms/useForm';
import type { RecordFields } from '@/apps/korvel/offline/store/recordFields';
import { type Typed, typedRecord, wrongFields } from '@/apps/korvel/services/records/typedFields';

export interface RecordFormOptions<F extends RecordFields> {
  fields: F;
  /** Absent: a new one. */
  record?: object;
  /**
   * Saves what was typed; of a record that there is, only what was changed: somebody else may have changed
   * the rest meanwhile.
   */
  save: (typed: Partial<Typed<F>>) => Promise<unknown>;
  failedTitle?: string;
}

/** A form whose fields, start and checks are those of a record's declaration. */
export const useRecordForm = <F extends RecordFields>({
  fields,
  record,
  save,
  failedTitle,
}: RecordFormOptions<F>) =>
  useForm<Typed<F>>({
    start: typedRecord(fields, record),
    check: (typed) => wrongFields(fields, typed),
    save: (typed, changed) => save(record ? changed : typed),
    failedTitle,
  });
