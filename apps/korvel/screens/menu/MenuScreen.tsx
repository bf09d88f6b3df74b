import Camera from 'lucide-react-native/icons/camera';
import Download from 'lucide-react-native/icons/download';
import Package from 'lucide-react-native/icons/package';
import Sparkles from 'lucide-react-native/icons/sparkles';
import Upload from 'lucide-react-native/icons/upload';
import { useState } from 'react';
import { useWindowDimensions, View } from 'react-native';
import { ALL, productFilters } from '@/apps/korvel/components/catalog/productFilters';
import { leaveForms } from '@/apps/korvel/components/forms/unsavedChanges';
import { RecordList } from '@/apps/korvel/components/lists/RecordList';
import type { RecordColumn } from '@/apps/korvel/components/lists/recordColumns';
import { useRecordPages } from '@/apps/korvel/components/lists/useRecordPages';
import { useSelection } from '@/apps/korvel/components/lists/useSelection';
import { useCan } from '@/apps/korvel/components/session/useCan';
import { KorvelShell } from '@/apps/korvel/components/shell/KorvelShell';
import { pushRoute } from '@/apps/korvel/components/shell/openRoute';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import { useBusinessWorkspace } from '@/apps/korvel/components/workspace/BusinessWorkspaceProvider';
import { countLocalProducts, listLocalCategories } from '@/apps/korvel/offline/catalog/catalogSearch';
import type { KorvelRole } from '@/apps/korvel/offline/session/records';
import { ProductRow } from '@/apps/korvel/screens/catalog/ProductRow';
import { StarterShelf } from '@/apps/korvel/screens/catalog/products/StarterShelf';
import { SelectedActions } from '@/apps/korvel/screens/inventory/tools/SelectedActions';
import type { TypedDish } from '@/apps/korvel/services/kitchen/menu/dish';
import { type MenuRow, pageMenu } from '@/apps/korvel/services/kitchen/menu/readMenu';
import { fillText } from '@/platform/values/filledText';
import { formatPeso } from '@/platform/values/money';
import { atoms } from '@/ui/atoms';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { ChoiceMenu } from '@/ui/lists/ChoiceMenu';
import { LoadingSpinner } from '@/ui/lists/LoadingSpinner';
import { breakpoints, colors } from '@/ui/tokens';
import { DishEditor } from './DishEditor';
import { useMenuFile } from './useMenuFile';

function stateOf({ availability, left, isUncounted }: MenuRow) {
  if (availability === 'out_of_stock') return { label: 'Sold out', tone: 'warning' } as const;
  if (isUncounted) return { label: 'Not counted yet', tone: 'warning' } as const;
  if (left === undefined) return { label: 'Available', tone: 'success' } as const;
  return left > 0
    ? ({ label: fillText('{count} servings', { count: left }), tone: 'success' } as const)
    : ({ label: 'Out of stock', tone: 'danger' } as const);
}

/** Why it can't be made, or what it is made of. */
function recipeText({ ingredients, lacks }: MenuRow): string {
  if (lacks) return fillText('No {ingredient} left', { ingredient: lacks });
  if (ingredients === 0) return 'No recipe';
  return fillText(ingredients === 1 ? '{count} ingredient' : '{count} ingredients', { count: ingredients });
}

const columns: readonly RecordColumn<MenuRow>[] = [
  { title: 'Menu item', value: ({ name }) => name },
  { title: 'Category', value: ({ categoryName }) => categoryName },
  { title: 'Recipe', value: recipeText },
  { title: 'Availability', value: (row) => stateOf(row).label },
  {
    title: 'Price',
    value: ({ sellingPrice }) => sellingPrice,
    text: ({ sellingPrice }) => formatPeso(sellingPrice),
    isNumber: true,
  },
];

export interface MenuScreenProps {
  role: KorvelRole;
  /** A link may open the form of a new dish, or of one that exists. */
  opensNew?: boolean;
  productId?: string;
}

/** What a kitchen or a bar makes, and whether it can be sold now. */
export function MenuScreen({ role, opensNew = false, productId }: MenuScreenProps) {
  const { businessId, branchId, vertical } = useBusinessWorkspace();
  const say = useVisibleText();
  const scope = { businessId, branchId };
  const mayCreate = useCan('products.create');
  const mayEdit = useCan('products.edit');
  const selection = useSelection();
  const [isMoreOpen, setMoreOpen] = useState(false);
  const [isShelfOpen, setShelfOpen] = useState(false);
  const isBeside = useWindowDimensions().width >= breakpoints.tablet;
  const [filters, setFilters] = useState({ query: '', category: ALL });
  const [opened, setOpened] = useState<{ id?: string } | undefined>(
    productId ? { id: productId } : opensNew ? {} : undefined,
  );
  /** Who adds one drink adds the next one, too. */
  const [last, setLast] = useState<Pick<TypedDish, 'category' | 'station'>>();
  // Where guests sit down to eat, most of it is cooked.
  const usual = vertical.food?.countsSuppliesApart ? { category: 'Menu', station: 'kitchen' } : undefined;
  /** Stands first until somebody looks for something else: who saves a dish wants to see it. */
  const [savedId, setSavedId] = useState<string>();
  const filter = {
    ...scope,
    query: filters.query,
    categoryId: filters.category === ALL ? undefined : filters.category,
  };
  const found = useRecordPages({
    of: scope,
    by: [filters, savedId],
    domains: ['products', 'inventory', 'operations'],
    async page(after, limit) {
      const page = await pageMenu(filter, { after, limit });
      if (!savedId) return page;
      const saved = after
        ? []
        : (await pageMenu({ ...filter, productId: savedId }, { after, limit })).records;
      return { ...page, records: [...saved, ...page.records.filter(({ id }) => id !== savedId)] };
    },
    count: () => countLocalProducts({ ...filter, isMenu: true, isWhole: true }),
  });
  const { value: categories = [] } = useLoaded({
    of: scope,
    domains: ['products'],
    load: () => listLocalCategories(scope),
  });
  const { isImporting, importFile, exportFile } = useMenuFile(scope);
  const more = [
    ...(mayCreate
      ? [{ key: 'starter', label: 'Starter shelf', Icon: Sparkles, onPress: () => setShelfOpen(true) }]
      : []),
    ...(mayCreate ? [{ key: 'import', label: 'Import menu CSV', Icon: Upload, onPress: importFile }] : []),
    {
      key: 'export',
      label: 'Export menu CSV',
      Icon: Download,
      onPress: exportFile,
    },
    {
      key: 'photos',
      label: 'Photos',
      Icon: Camera,
      onPress: () => void pushRoute('/korvel/products?photoManager=1&photoScope=menu'),
    },
    {
      key: 'supplies',
      label: 'Ingredients / supplies',
      Icon: Package,
      onPress: () => void pushRoute('/korvel/inventory?tab=inventory'),
    },
  ];
  const open = (next: { id?: string } | undefined) => leaveForms(() => setOpened(next));
  return (
    <KorvelShell
      role={role}
      subtitle="What you make to order, and what it costs"
      fillHeight
      showHeader
      preferCompactSidebar
      onHeaderMore={mayEdit ? () => setMoreOpen(true) : undefined}
    >
      <View style={[atoms.grow, { flexDirection: 'row', minHeight: 0 }]}>
        <View style={atoms.fill}>
          <RecordList
            found={found}
            columns={columns}
            isNeverTable
            selection={mayEdit ? selection : undefined}
            actions={<SelectedActions scope={scope} selection={selection} hasStock={false} />}
            header={isImporting ? <LoadingSpinner size="sm" label="Loading menu…" /> : undefined}
            card={(row) => (
              <ProductRow
                picture={row}
                name={row.name}
                details={row.lacks ? say(recipeText(row)) : `${row.categoryName} · ${say(recipeText(row))}`}
                price={row.sellingPrice}
                note={stateOf(row)}
              />
            )}
            empty={
              filters.query || filters.category !== ALL
                ? {
                    title: 'No menu items match.',
                    subtitle: 'Change the search or filters to see more results.',
                  }
                : {
                    title: 'The menu is empty',
                    subtitle: 'A name and a price are enough to start selling.',
                    action: mayCreate
                      ? { label: 'Starter shelf', onPress: () => setShelfOpen(true) }
                      : undefined,
                  }
            }
            onOpen={({ productId: id }) => open({ id })}
            exported={{ fileName: 'menu', title: 'Menu' }}
            acts={mayCreate && mayEdit ? [{ label: 'Add menu item', onPress: () => open({}) }] : undefined}
            filters={{
              fields: productFilters(categories),
              values: filters,
              onChange: (next) => {
                setSavedId(undefined);
                setFilters(next);
              },
            }}
          />
        </View>
        {opened ? (
          <DishEditor
            key={opened.id ?? 'new'}
            scope={scope}
            productId={opened.id}
            start={last ?? usual}
            isBeside={isBeside}
            onClose={() => setOpened(undefined)}
            onSaved={(id, { category, station }) => {
              setSavedId(id);
              setLast({ category, station });
              setOpened(undefined);
            }}
          />
        ) : null}
      </View>
      <ChoiceMenu
        visible={isMoreOpen}
        title="More menu actions"
        closeName="Close"
        onClose={() => setMoreOpen(false)}
        choices={more.map(({ Icon, onPress, ...choice }) => ({
          ...choice,
          icon: <Icon size={20} color={colors.brand} />,
          onPress() {
            setMoreOpen(false);
            onPress();
          },
        }))}
      />
      {isShelfOpen ? (
        <StarterShelf
          scope={scope}
          vertical={vertical.id}
          isForTill={false}
          onClose={() => setShelfOpen(false)}
        />
      ) : null}
    </KorvelShell>
  );
}
