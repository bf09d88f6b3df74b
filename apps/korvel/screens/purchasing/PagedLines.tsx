import { type ReactNode, useState } from 'react';
import { View } from 'react-native';
import { atoms } from '@/ui/atoms';
import { TablePagination } from '@/ui/lists/TablePagination';

const PAGE_SIZE = 20;

interface PagedLinesProps<T> {
  items: readonly T[];
  /** Asks for the page of this line: a new object each time. */
  at?: { index: number };
  children: (item: T, index: number) => ReactNode;
}

/** The fields of a hundred lines at once make each key that is pressed wait. */
export function PagedLines<T>({ items, at, children }: PagedLinesProps<T>) {
  const [page, setPage] = useState(1);
  const [seen, setSeen] = useState(at);
  if (at !== seen) {
    setSeen(at);
    if (at && at.index >= 0) setPage(Math.floor(at.index / PAGE_SIZE) + 1);
  }
  const shown = Math.min(page, Math.max(1, Math.ceil(items.length / PAGE_SIZE)));
  const first = (shown - 1) * PAGE_SIZE;
  return (
    <View style={atoms.gapMd}>
      {items.slice(first, first + PAGE_SIZE).map((item, index) => children(item, first + index))}
      {items.length > PAGE_SIZE ? (
        <TablePagination page={shown} totalItems={items.length} pageSize={PAGE_SIZE} onPageChange={setPage} />
      ) : null}
    </View>
  );
}
