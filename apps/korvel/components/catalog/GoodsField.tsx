import { useState } from 'react';
import { View } from 'react-native';
import { SearchField } from '@/apps/korvel/components/lists/SearchField';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { AppText } from '@/ui/AppText';
import { KitListRow } from '@/ui/kit/KitListRow';
import { colors, fontWeight, spacing } from '@/ui/tokens';

const SHOWN = 5;

interface GoodsFieldProps<Item> {
  label: string;
  placeholder: string;
  branch: BranchScope;
  chosen: { name: string } | undefined;
  find: (query: string, limit: number) => Promise<readonly Item[]>;
  /** Says what tells goods apart, beside their names. */
  detailsOf: (item: Item) => string;
  onChoose: (item: Item) => void;
  error?: string;
}

/** One of a shop's goods in a form, looked for by its name: there may be too many to choose from. */
export function GoodsField<Item extends { id: string; name: string }>({
  label,
  placeholder,
  branch,
  chosen,
  find,
  detailsOf,
  onChoose,
  error,
}: GoodsFieldProps<Item>) {
  const [query, setQuery] = useState('');
  const { value: found } = useLoaded({
    of: branch,
    by: query,
    domains: ['products'],
    load: async () => (query ? find(query, SHOWN) : undefined),
  });
  return (
    <View style={{ gap: spacing.xs }}>
      <AppText variant="caption">{label}</AppText>
      {chosen ? (
        <AppText translate={false} style={{ fontWeight: fontWeight.bold, color: colors.brandDark }}>
          {chosen.name}
        </AppText>
      ) : null}
      <SearchField placeholder={placeholder} value={query} onChange={setQuery} />
      {found?.length === 0 ? <AppText muted>Nothing found.</AppText> : null}
      {found?.map((item, index) => (
        <KitListRow
          key={item.id}
          translate={false}
          wraps
          title={item.name}
          right={detailsOf(item)}
          last={index === found.length - 1}
          onPress={() => {
            onChoose(item);
            setQuery('');
          }}
        />
      ))}
      {error && !chosen ? <AppText style={{ color: colors.danger }}>{error}</AppText> : null}
    </View>
  );
}
