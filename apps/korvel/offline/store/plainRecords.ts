import { fnv1a } from '@/platform/values/fnv1a';
import { phoneDigits } from '@/platform/values/phoneNumbers';
import { searchForm } from '@/platform/values/searchForm';
import type { BusinessRecord } from './businessRecord';
import type { Access, KindOptions } from './kindOptions';
import type { Entered, Naming, RecordField, RecordFields } from './recordFields';
import { declareRecords, wholeRecord } from './recordKinds';
import type { RecordTable } from './recordTable';

export type PlainRecord<F extends RecordFields> = BusinessRecord &
  Entered<F> & { branchId: string; createdAt: string };

type Inherited = 'name' | 'earlier' | 'survivesReset';

export interface PlainOptions<F extends RecordFields> extends Pick<KindOptions<PlainRecord<F>>, Inherited> {
  /** The name of one such record: "Supplier". */
  called: string;
  fields: F;
  /** The field by which lists are sorted: a name from A to Z, a day with the newest first. */
  listedBy: {
    [Name in keyof F]: F[Name] extends { kind: 'text' | 'day'; needed: string } ? Name : never;
  }[keyof F] &
    string;
  access: Access;
}

export type PlainRecords<F extends RecordFields> = RecordTable<PlainRecord<F>> &
  Pick<PlainOptions<F>, 'called' | 'fields' | 'access'> &
  Naming<PlainRecord<F>> & { isNewestFirst: boolean };

export const columnOf = (name: string) => name.replace(/[A-Z]/g, (letter) => `_${letter.toLowerCase()}`);

type Cell = string | number | boolean | undefined;
const cellOf = (record: object, name: string) => (record as Readonly<Record<string, Cell>>)[name];

/** Texts are found by the search; what is picked or counted, by a column of its own. */
const hasColumn = ({ kind }: RecordField) =>
  ['day', 'amount', 'quantity', 'yesNo', 'choice', 'link'].includes(kind);

/**
 * Declares records of a branch that consist of their fields: form, check, list, file and search follow from
 * these. Their table in the cloud is `korvel_<name>`, and the change bus calls them by their name.
 */
export function declarePlainRecords<const F extends RecordFields>(options: PlainOptions<F>): PlainRecords<F> {
  const { called, fields, listedBy, access, ...inherited } = options;
  const all = Object.entries<RecordField>(fields);
  const isNewestFirst = fields[listedBy]?.kind === 'day';
  const [title = listedBy] = all.find(([, { kind }]) => kind === 'text') ?? [];
  const column = columnOf(listedBy);
  const searched = all.filter(([, { isSearched }]) => isSearched);
  const table = declareRecords<PlainRecord<F>>({
    ...inherited,
    called,
    fields,
    access,
    domains: [options.name],
    naming: {
      nameOf: (record) => String(cellOf(record, title) ?? ''),
      listedBy: column,
      searchedBy: ['search'],
    },
    columns: {
      ...Object.fromEntries(
        all
          .filter(([, field]) => hasColumn(field))
          .map(([name]) => [columnOf(name), (record: PlainRecord<F>) => cellOf(record, name)]),
      ),
      [column]: (record) => searchForm(String(cellOf(record, listedBy) ?? '')),
      search: (record) =>
        searched
          .map(([name, { kind }]) => {
            const entered = String(cellOf(record, name) ?? '');
            return kind === 'phone' ? phoneDigits(entered) : searchForm(entered);
          })
          .filter(Boolean)
          .join('\n'),
    },
    indexes: [`branch_id, ${column}`],
    // When other fields are searched than before, the column `search` is computed anew.
    version: fnv1a(searched.map(([name]) => name).join()),
    cloud: wholeRecord({ table: `korvel_${options.name}` }),
  });
  return {
    ...table,
    called,
    fields,
    access,
    isNewestFirst,
  };
}
