import { type ReactNode, useRef, useState } from 'react';
import { StyleSheet, type TextInput } from 'react-native';
import { ALL, productFilters } from '@/apps/korvel/components/catalog/productFilters';
import type { ListAct } from '@/apps/korvel/components/lists/ListActs';
import { RecordList } from '@/apps/korvel/components/lists/RecordList';
import type { RecordColumn } from '@/apps/korvel/components/lists/recordColumns';
import { useRecordPages } from '@/apps/korvel/components/lists/useRecordPages';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import { listLocalCategories } from '@/apps/korvel/offline/catalog/catalogSearch';
import {
  type InventoryFilter,
  inventoryRepository,
} from '@/apps/korvel/offline/inventory/inventoryRepository';
import {
  type StockCount,
  type StockCountItem,
  stockCountItems,
} from '@/apps/korvel/offline/inventory/stockCountRecords';
import type { InventoryRow } from '@/apps/korvel/offline/inventory/types';
import { placeholders } from '@/apps/korvel/offline/store/storeDatabase';
import type { TypedFields } from '@/apps/korvel/screens/inventory/useTypedFields';
import { CountLine } from './CountLine';
import { CountTarget } from './CountTarget';

interface Counted {
  id: string;
  item: InventoryRow;
  line?: StockCountItem;
}

const columns: ReadonlyArray<RecordColumn<Counted>> = [{ title: 'Product', value: ({ item }) => item.name }];

async function withCounts(count: StockCount, items: readonly InventoryRow[]): Promise<Counted[]> {
  const ids = items.map(({ id }) => id);
  const lines = await stockCountItems.find(count, {
    where: `count_id = ? AND item IN (${placeholders(ids.length)})`,
    params: [count.id, ...ids],
  });
  const lineOf = new Map(lines.map((line) => [line.variantId || line.productId, line]));
  return items.map((item) => ({ id: item.id, item, line: lineOf.get(item.id) }));
}

export interface CountPartProps {
  count: StockCount;
  fields: TypedFields;
  header: ReactNode;
  /** The buttons for the whole count, which stay in sight below its lines. */
  acts?: readonly ListAct[];
}

/** Everything on the shelves, with a field for each number. */
export function CountingList({ count, fields, header, acts }: CountPartProps) {
  const scope = { businessId: count.businessId, branchId: count.branchId };
  const [filters, setFilters] = useState({ query: '', category: ALL, shown: ALL });
  const inputs = useRef(new Map<string, TextInput>());
  const filter: InventoryFilter = {
    ...scope,
    query: filters.query,
    categoryId: filters.category === ALL ? undefined : filters.category,
    uncountedIn: filters.shown === ALL ? undefined : count.id,
  };
  const found = useRecordPages<Counted>({
    of: count.id,
    by: filters,
    domains: ['stock_counts', 'products', 'inventory'],
    async page(after, limit) {
      // A query takes so many ids at most.
      const { records, next } = await inventoryRepository.page(filter, {
        after,
        limit: Math.min(limit, 400),
      });
      return { records: await withCounts(count, records), next };
    },
    count: () => inventoryRepository.count(filter),
  });
  const { value: categories = [] } = useLoaded({
    of: scope,
    domains: ['products'],
    load: () => listLocalCategories(scope),
  });

  function goOn(from: string) {
    const ids = (found.value ?? []).map(({ id }) => id);
    const next = inputs.current.get(ids[ids.indexOf(from) + 1] ?? '');
    if (next) next.focus();
    else inputs.current.get(from)?.blur();
  }

  return (
    <CountTarget name="items" style={styles.list}>
      <RecordList
        found={found}
        columns={columns}
        isNeverTable
        empty={
          filters.shown === ALL
            ? { title: 'No products found', subtitle: 'Try another word, a code, or all categories.' }
            : { title: 'Everything here is counted.' }
        }
        card={({ item, line }) => (
          <CountLine
            countId={count.id}
            item={item}
            line={line}
            fields={fields}
            fieldRef={(field) => {
              if (field) inputs.current.set(item.id, field);
              else inputs.current.delete(item.id);
            }}
            onNext={() => goOn(item.id)}
          />
        )}
        header={header}
        acts={acts}
        filters={{
          fields: [
            ...productFilters(categories),
            {
              name: 'shown',
              label: 'Show',
              kind: 'choice',
              options: [
                { key: ALL, label: 'All products' },
                { key: 'uncounted', label: 'Not counted yet' },
              ],
            },
          ],
          values: filters,
          onChange: setFilters,
          guidedTarget: 'stock-count:search',
        }}
      />
    </CountTarget>
  );
}

const styles = StyleSheet.create({ list: { flex: 1, minHeight: 0 } });
