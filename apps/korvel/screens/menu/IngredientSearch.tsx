import Plus from 'lucide-react-native/icons/plus';
import { useRef, useState } from 'react';
import { View } from 'react-native';
import { RetailProductFormModal } from '@/apps/korvel/components/catalog/RetailProductFormModal';
import { SearchField } from '@/apps/korvel/components/lists/SearchField';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import { inventoryKey, type StockItem } from '@/apps/korvel/offline/inventory/stockLedger';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { countedGoods, draftOfSearch } from '@/apps/korvel/services/catalog/productEditorValue';
import type { TypedIngredient } from '@/apps/korvel/services/kitchen/menu/dish';
import { findIngredients } from '@/apps/korvel/services/kitchen/menu/readMenu';
import { fillText } from '@/platform/values/filledText';
import { useScrollToField } from '@/ui/forms/FieldScroller';
import { KitListRow } from '@/ui/kit/KitListRow';
import { colors } from '@/ui/tokens';

interface IngredientSearchProps {
  scope: BranchScope;
  /** Offered no more. */
  known: readonly StockItem[];
  onFound: (line: TypedIngredient) => void;
}

/** Goods in stock by their name; what isn't there yet is added on the way. */
export function IngredientSearch({ scope, known, onFound }: IngredientSearchProps) {
  const [query, setQuery] = useState('');
  const [missing, setMissing] = useState<string>();
  const results = useRef<View>(null);
  const scrollTo = useScrollToField();
  const found = useLoaded({
    of: scope,
    by: query,
    domains: ['products', 'inventory'],
    load: () => findIngredients(scope, query),
  });
  const keys = known.map(inventoryKey);
  const add = (line: TypedIngredient) => {
    onFound(line);
    setQuery('');
  };
  const plus = <Plus size={18} color={colors.brand} />;
  return (
    <>
      <SearchField placeholder="Search inventory to add" value={query} onChange={setQuery} />
      {query && found.state === 'ready' ? (
        <View ref={results} onLayout={() => results.current && scrollTo(results.current)}>
          {found.value
            .filter((line) => !keys.includes(inventoryKey(line)))
            .map((line) => (
              <KitListRow
                key={inventoryKey(line)}
                translate={false}
                title={line.name}
                icon={plus}
                onPress={() => add(line)}
              />
            ))}
          <KitListRow
            title={fillText('New ingredient: {name}', { name: query })}
            icon={plus}
            onPress={() => setMissing(query)}
          />
        </View>
      ) : null}
      {missing !== undefined ? (
        <RetailProductFormModal
          scope={scope}
          draft={{ ...countedGoods, ...draftOfSearch(missing) }}
          onClose={() => setMissing(undefined)}
          onSaved={({ id, name }) =>
            void findIngredients(scope, name).then((items) => {
              const made = items.find(({ productId }) => productId === id);
              if (made) add(made);
            })
          }
        />
      ) : null}
    </>
  );
}
