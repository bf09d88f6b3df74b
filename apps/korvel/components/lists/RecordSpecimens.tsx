import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { Chapter, Specimen } from '@/ui/gallery/Specimen';
import { KitButton } from '@/ui/kit/KitButton';
import { KitStatusChip } from '@/ui/kit/KitStatusChip';
import { FilterFields } from './FilterFields';
import { RecordList } from './RecordList';
import type { RecordColumn } from './recordColumns';
import { type FoundRecords, useRecordPages } from './useRecordPages';
import { useSelection } from './useSelection';

interface Product {
  id: string;
  name: string;
  group: string;
  price: number;
  stock: number;
}

const groups = ['Bigas', 'Inumin', 'De lata'];

const products: readonly Product[] = Array.from({ length: 50_000 }, (_, index) => ({
  id: String(index),
  name: `Produkto ${index + 1}`,
  group: groups[index % 3] ?? '',
  price: 20 + (index % 90),
  stock: (index * 7) % 40,
}));

const columns: readonly RecordColumn<Product>[] = [
  { title: 'Product', value: ({ name }) => name, share: 2 },
  { title: 'Category', value: ({ group }) => group },
  {
    title: 'Price',
    value: ({ price }) => price,
    text: ({ price }) => `₱${price}.00`,
    isNumber: true,
    inCard: 'right',
  },
  {
    title: 'Stock',
    value: ({ stock }) => stock,
    draw: ({ stock }) => <KitStatusChip label={String(stock)} tone={stock < 5 ? 'warning' : 'success'} />,
    inCard: 'chip',
  },
];

const filterFields = [
  { name: 'text', label: 'Search products', kind: 'text' },
  {
    name: 'group',
    label: 'Category',
    kind: 'choice',
    options: ['All', ...groups].map((key) => ({ key, label: key })),
  },
] as const;

const empty = { title: 'No products found', subtitle: 'Try a different filter or search term.' };
const ignore = () => undefined;
const short: FoundRecords<Product> = {
  state: 'ready',
  value: products.slice(0, 9),
  question: '',
  again: ignore,
};
const none: FoundRecords<Product> = { state: 'ready', value: [], question: '', again: ignore };
const failed: FoundRecords<Product> = { state: 'failed', error: '', question: '', again: ignore };

function LongList() {
  const [filters, setFilters] = useState({ text: '', group: 'All' });
  const selection = useSelection();
  const matching = () =>
    products.filter(
      ({ name, group }) =>
        name.toLowerCase().includes(filters.text.toLowerCase()) &&
        (filters.group === 'All' || group === filters.group),
    );
  const found = useRecordPages({
    of: 'gallery',
    by: filters,
    async page(after, limit) {
      const all = matching();
      const from = Number(after ?? 0);
      const next = from + limit;
      return { records: all.slice(from, next), next: next < all.length ? String(next) : null };
    },
    count: async () => matching().length,
  });
  return (
    <RecordList
      found={found}
      columns={columns}
      empty={empty}
      onOpen={ignore}
      exported={{ fileName: 'products', title: 'Products' }}
      selection={selection}
      actions={<KitButton compact tone="danger" label="Delete" onPress={ignore} />}
      header={<FilterFields fields={filterFields} values={filters} onChange={setFilters} />}
    />
  );
}

/** Shows lists of records in the gallery. */
export function RecordSpecimens() {
  return (
    <Chapter title="Records">
      <Specimen name="50,000 records, filtered and selected, in a list that scrolls itself">
        <View testID="record-list" style={styles.screen}>
          <LongList />
        </View>
      </Specimen>
      <Specimen name="Inside a page that scrolls: a few at a time">
        <RecordList found={short} columns={columns} empty={empty} pageSize={5} />
      </Specimen>
      <Specimen name="Nothing found, and nothing readable">
        <RecordList found={none} columns={columns} empty={empty} pageSize={5} />
        <RecordList found={failed} columns={columns} empty={empty} pageSize={5} />
      </Specimen>
    </Chapter>
  );
}

const styles = StyleSheet.create({ screen: { height: 620 } });
