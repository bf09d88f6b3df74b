import { namedUuid } from '@/platform/values/namedUuid';
import { newUuid } from '@/platform/values/newUuid';
import { searchForm } from '@/platform/values/searchForm';
import type { Together } from './businessFile';
import type { BusinessRecord } from './businessRecord';
import type { RecordTable } from './recordTable';

/** An id that follows from the name: when two phones that are apart enter the same thing, it is there once. */
export async function idByName<R extends BusinessRecord>(
  kind: Pick<RecordTable<R>, 'name' | 'get'>,
  { businessId, branchId = '' }: { businessId: string; branchId?: string },
  name: string,
  together: Together,
): Promise<string> {
  const id = namedUuid(`${kind.name} by name`, businessId, branchId, searchForm(name));
  // The record with this id may have another name by now, or be archived: then it is not the same thing.
  return (await kind.get({ businessId }, id, together)) ? newUuid() : id;
}
