import Plus from 'lucide-react-native/icons/plus';
import { type ReactNode, useState } from 'react';
import { StyleSheet, useWindowDimensions, View } from 'react-native';
import { KitButton } from '@/ui/kit/KitButton';
import type { KitEmptyStateProps } from '@/ui/kit/KitEmptyState';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { Tappable } from '@/ui/Tappable';
import { breakpoints, colors, radii, sizing, spacing } from '@/ui/tokens';
import { RecordList, type RecordListProps } from './RecordList';
import { SearchField } from './SearchField';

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
  const add = () => setAdding(true);
  const say = useVisibleText();
  // A phone's line has no room for a search and a sentence.
  const isNarrow = useWindowDimensions().width < breakpoints.mobile;
  return (
    <>
      <RecordList
        {...list}
        card={(record) => <View style={styles.card}>{badge(record)}</View>}
        onOpen={({ id }) => setShown(id)}
        empty={
          query
            ? { title: noMatch }
            : { ...empty, ...(mayAdd && { action: { label: addLabel, onPress: add } }) }
        }
        header={
          <>
            {above}
            <View style={styles.find}>
              <View style={styles.search}>
                <SearchField placeholder={searchesFor} value={query} onChange={onSearch} />
              </View>
              {mayAdd && isNarrow ? (
                <Tappable aria-label={say(addLabel)} onPress={add} style={styles.add}>
                  <Plus size={22} color={colors.textOnBrand} />
                </Tappable>
              ) : null}
              {mayAdd && !isNarrow ? <KitButton label={addLabel} onPress={add} /> : null}
            </View>
          </>
        }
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
  find: { flexDirection: 'row', gap: spacing.sm },
  search: { flex: 1, minWidth: 0 },
  add: {
    width: sizing.buttonHeight,
    height: sizing.buttonHeight,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: radii.md,
    backgroundColor: colors.brand,
  },
});
