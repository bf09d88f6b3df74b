import { type ReactNode, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import type { KitEmptyStateProps } from '@/ui/kit/KitEmptyState';
import { spacing } from '@/ui/tokens';
import { RecordList, type RecordListProps } from './RecordList';

export interface ListWithDetailsProps<R extends { id: string }>
  extends Pick<RecordListProps<R>, 'found' | 'columns' | 'exported'> {
  badge: (record: R) => ReactNode;
  query: string;
  onSearch: (query: string) => void;
  searchesFor: string;
  /** When there is nobody yet, and when the search finds nobody. */
  empty: Omit<KitEmptyStateProps, 'action'>;
  noMatch: string;
  /** Above the search. */
  above?: ReactNode;
  addLabel: string;
  mayAdd: boolean;
  details: (id: string, onClose: () => void) => ReactNode;
  form: (events: { onSaved: (record: R) => void; onClose: () => void }) => ReactNode;
  /** Of a link: whose details open at once, or that somebody new is to be added. */
  openedId?: string;
  opensForm?: boolean;
}

/** People on file: found by name, opened by a tap, and whoever was just added is shown at once. */
export function ListWithDetails<R extends { id: string }>({
  badge,
  query,
  onSearch,
  searchesFor,
  empty,
  noMatch,
  above,
  addLabel,
  mayAdd,
  details,
  form,
  openedId,
  opensForm = false,
  ...list
}: ListWithDetailsProps<R>) {
  const [shown, setShown] = useState(openedId);
  const [isAdding, setAdding] = useState(opensForm);
  return (
    <>
      <RecordList
        {...list}
        card={(record) => <View style={styles.card}>{badge(record)}</View>}
        onOpen={({ id }) => setShown(id)}
        empty={query ? { title: noMatch } : empty}
        header={above}
        filters={{
          fields: [{ name: 'query', label: searchesFor, kind: 'text' }],
          values: { query },
          onChange: (values) => onSearch(values.query),
        }}
        acts={mayAdd ? [{ label: addLabel, onPress: () => setAdding(true) }] : []}
      />
      {shown ? details(shown, () => setShown(undefined)) : null}
      {isAdding && mayAdd
        ? form({
            onClose: () => setAdding(false),
            onSaved({ id }) {
              setAdding(false);
              setShown(id);
            },
          })
        : null}
    </>
  );
}

const styles = StyleSheet.create({
  card: { paddingVertical: spacing.sm },
});
