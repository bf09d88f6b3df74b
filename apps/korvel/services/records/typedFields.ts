import type { RecordField, RecordFields } from '@/apps/korvel/offline/store/recordFields';
import type { FormErrors } from '@/apps/korvel/services/support/userFacingErrors';
import { philippineBusinessDate } from '@/platform/values/businessDate';
import { isEmailAddress } from '@/platform/values/isEmailAddress';
import { readAmount, roundMoney, writeAmount } from '@/platform/values/money';

/** The fields of a record as a form holds them: each as it is typed. */
export type Typed<F extends RecordFields> = { [Name in keyof F]: string };

type Value = string | number | boolean | undefined;

const YES = 'yes';
/** Rounds as finely as stock is counted. */
const roundQuantity = (quantity: number) => Math.round(quantity * 1e6) / 1e6;

const isNumeric = ({ kind }: RecordField) => kind === 'amount' || kind === 'quantity';

function writeTyped({ kind }: RecordField, value: Value): string {
  if (typeof value === 'boolean') return value ? YES : '';
  if (typeof value !== 'number') return value ?? '';
  return kind === 'amount' ? writeAmount(value) : String(value);
}

/** Nothing for a field that was left empty. */
export function readTyped(field: RecordField, typed: string): Value {
  const text = typed.trim();
  if (field.kind === 'yesNo') return text === YES;
  if (!text) return undefined;
  if (!isNumeric(field)) return text;
  return field.kind === 'amount' ? roundMoney(readAmount(text)) : roundQuantity(readAmount(text));
}

function wrongIn(field: RecordField, typed: string): string | undefined {
  const text = typed.trim();
  if (!text) return field.needed;
  if (isNumeric(field)) {
    if (!(readAmount(text) >= 0)) {
      return field.kind === 'amount' ? 'Enter an amount like 5 or 12.50.' : 'Enter a number.';
    }
    return readTyped(field, text) === 0 ? field.needed : undefined;
  }
  if (field.kind === 'email' && !isEmailAddress(text))
    return 'Enter a valid email address or leave it blank.';
  return undefined;
}

const eachOf = <F extends RecordFields, Result>(
  fields: F,
  work: (field: RecordField, name: keyof F & string) => Result,
) => Object.fromEntries(Object.entries(fields).map(([name, field]) => [name, work(field, name)]));

/** A form's fields at its start: those of a record, or of a new one. */
export const typedRecord = <F extends RecordFields>(fields: F, record?: object) =>
  eachOf(fields, (field, name) => {
    if (record) return writeTyped(field, (record as Readonly<Record<string, Value>>)[name]);
    return field.kind === 'day' && field.start === 'today' ? philippineBusinessDate() : (field.start ?? '');
  }) as Typed<F>;

/** A sentence for each field that is wrong. */
export const wrongFields = <F extends RecordFields>(fields: F, typed: Typed<F>) =>
  eachOf(fields, (field, name) => wrongIn(field, typed[name])) as FormErrors<Typed<F>>;
