/*
 * Shows a branch's menu as a searchable list with three totals above it and, once a dish is
 * opened, an editor next to it or over it. Rows come page by page through useRecordPages and
 * pageMenu, and the same row helpers feed the wide table and the narrow card. The opened state
 * decides whether the editor is mounted and for which dish. Saving there flows back through
 * savedId, which brings the dish to the top, and last, which prefills the next new one.
 * Permissions decide which columns, buttons and menu actions a person gets.
 */
import Camera from 'lucide-react-native/icons/camera';
import Download from 'lucide-react-native/icons/download';
import Package from 'lucide-react-native/icons/package';
import Sparkles from 'lucide-react-native/icons/sparkles';
import Trash2 from 'lucide-react-native/icons/trash-2';
import Upload from 'lucide-react-native/icons/upload';
import { useState } from 'react';
import { useWindowDimensions, View } from 'react-native';
import { ProductPicture } from '@/apps/korvel/components/catalog/ProductPicture';
import { ALL, productFilters } from '@/apps/korvel/components/catalog/productFilters';
import { leaveForms } from '@/apps/korvel/components/forms/unsavedChanges';
import { FileReviewModal } from '@/apps/korvel/components/imports/FileReviewModal';
import { RecordList } from '@/apps/korvel/components/lists/RecordList';
import type { RecordColumn } from '@/apps/korvel/components/lists/recordColumns';
import { useRecordPages } from '@/apps/korvel/components/lists/useRecordPages';
import { useSelection } from '@/apps/korvel/components/lists/useSelection';
import { useCan } from '@/apps/korvel/components/session/useCan';
import { KorvelShell } from '@/apps/korvel/components/shell/KorvelShell';
import { dismissToRoute, pushRoute } from '@/apps/korvel/components/shell/openRoute';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import { useBusinessWorkspace } from '@/apps/korvel/components/workspace/BusinessWorkspaceProvider';
import { countLocalProducts, listLocalCategories } from '@/apps/korvel/offline/catalog/catalogSearch';
import { colorOfNote, ProductRow } from '@/apps/korvel/screens/catalog/ProductRow';
import { StarterShelf } from '@/apps/korvel/screens/catalog/products/StarterShelf';
import { SelectedActions } from '@/apps/korvel/screens/inventory/tools/SelectedActions';
import { STATIONS, stationLabel, type TypedDish } from '@/apps/korvel/services/kitchen/menu/dish';
import {
  isAskedOfEach,
  type MenuRow,
  type MenuState,
  menuFigures,
  pageMenu,
} from '@/apps/korvel/services/kitchen/menu/readMenu';
import { priceColumn } from '@/apps/korvel/services/printing/exportTable';
import { countedUnit } from '@/platform/values/countedUnit';
import { fillText } from '@/platform/values/filledText';
import { sayName, sayOnPaper } from '@/platform/values/sayOnPaper';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { KitStatGrid } from '@/ui/kit/KitStatGrid';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { ChoiceMenu } from '@/ui/lists/ChoiceMenu';
import { LoadingSpinner } from '@/ui/lists/LoadingSpinner';
import { breakpoints, colors, fontSize } from '@/ui/tokens';
import { DishEditor } from './DishEditor';
import { SellByWeight } from './SellByWeight';
import { useMenuDeletion } from './useMenuDeletion';
import { useMenuFile } from './useMenuFile';

/**
 * Undefined means the figures have not been loaded, which gets a dash; a real zero is printed as
 * 0, so an empty menu and a pending one look different.
 */
const textOfCount = (count: number | undefined) => (count === undefined ? '—' : String(count));

/**
 * Picks one label by order of precedence, first match wins. A dish marked out_of_stock reads "Sold
 * out" even with 12 left, and an uncounted one is reported as such before its quantity is looked
 * at. With 3 left, a direct stock item reads "In stock: 3" plus its unit, and one under another
 * policy reads "3 servings".
 */
function stateOf({ availability, left, isUncounted, inventoryPolicy, unit }: MenuRow) {
  if (availability === 'out_of_stock') return { label: 'Sold out', tone: 'warning' } as const;
  if (isUncounted) return { label: 'Not counted yet', tone: 'neutral' } as const;
  // Has to come before the comparison with zero: undefined <= 0 is false in JavaScript, so a dish
  // without a quantity would otherwise fall through and be described with an undefined number.
  if (left === undefined) return { label: 'Available', tone: 'success' } as const;
  // Negative quantities count as out of stock too, so -2 is not shown as a number of servings.
  if (left <= 0) return { label: 'Out of stock', tone: 'danger' } as const;
  const label =
    inventoryPolicy === 'direct'
      ? fillText('In stock: {quantity}', { quantity: `${left} ${countedUnit(left, unit)}` })
      : fillText('{count} servings', { count: left });
  return { label, tone: 'success' } as const;
}

/** Why it can't be made, or what it is made of. */
function recipeText({ ingredients, lacks }: MenuRow): string {
  // A missing ingredient takes precedence over the count, since it explains why the dish can't be
  // made; the card in MenuScreen checks the same field and then leaves the category out.
  if (lacks) return fillText('No {ingredient} left', { ingredient: lacks });
  if (ingredients === 0) return 'No recipe';
  return fillText(ingredients === 1 ? '{count} ingredient' : '{count} ingredients', { count: ingredients });
}

/**
 * Kept outside the component, so the same array is handed over on each render when the cost column
 * is not added. The order here is the order of the columns.
 */
const columns: readonly RecordColumn<MenuRow>[] = [
  {
    title: 'Menu item',
    value: ({ name }) => name,
    draw: (row) => (
      <View style={atoms.lineMd}>
        <ProductPicture of={row} size={32} />
        <AppText translate={false} numberOfLines={2} style={[atoms.semibold, atoms.words]}>
          {row.name}
        </AppText>
      </View>
    ),
    share: 2.6,
  },
  {
    title: 'Category',
    value: ({ categoryName }) => categoryName,
    text: ({ categoryName }) => sayName(categoryName),
    share: 1.2,
  },
  { title: 'Recipe', value: recipeText, isWord: true, share: 1.2 },
  {
    title: 'Station',
    value: ({ station }) => station,
    text: ({ station }) => sayOnPaper(stationLabel(station)),
    share: 0.8,
  },
  {
    title: 'Availability',
    value: (row) => stateOf(row).label,
    isWord: true,
    // Label and tone come from one stateOf call, the same function that gives this column its
    // plain value, so the coloured text and the value behind it agree.
    draw(row) {
      const { label, tone } = stateOf(row);
      return <AppText style={{ color: colorOfNote(tone), fontSize: fontSize.body }}>{label}</AppText>;
    },
    share: 1.2,
  },
  priceColumn('Price', ({ sellingPrice }) => sellingPrice),
];
/**
 * Stands apart from the other columns because MenuScreen appends it just for people who may edit
 * products; others get the table without what a dish costs.
 */
const costColumn: RecordColumn<MenuRow> = priceColumn('Cost', ({ cost }) => cost);

export interface MenuScreenProps {
  /** A link may open the form of a new dish, or of one that exists. */
  opensNew?: boolean;
  /**
   * Wins over opensNew when both are given, and is read at the first render only, as the starting
   * value of the opened state.
   */
  productId?: string;
  /** The barcode of the new dish. */
  barcode?: string;
  /** The menu was opened at the till, which is where people go on. */
  returnsToPos?: boolean;
}

/**
 * The keys other than ALL reach pageMenu through a cast to MenuState, so the compiler won't notice
 * a misspelt one here. A new entry needs a key that MenuState knows.
 */
const STATES = [
  { key: ALL, label: 'All status' },
  { key: 'recipe', label: 'With recipe' },
  { key: 'no_recipe', label: 'No recipe' },
  { key: 'available', label: 'Available' },
  { key: 'unavailable', label: 'Unavailable' },
];

/**
 * Derived from STATIONS, so a station added there appears in this filter without a change here.
 */
const MADE_AT = [
  { key: ALL, label: 'All stations' },
  ...STATIONS.map((station) => ({ key: station, label: stationLabel(station) })),
];

/** Lists what a kitchen or a bar makes, and whether it can be sold now. */
export function MenuScreen({
  opensNew = false,
  productId,
  barcode = '',
  returnsToPos = false,
}: MenuScreenProps) {
  const { businessId, branchId, vertical } = useBusinessWorkspace();
  const say = useVisibleText();
  const scope = { businessId, branchId };
  const mayCreate = useCan('products.create');
  const mayEdit = useCan('products.edit');
  const mayArchive = useCan('products.archive');
  // The hook stands left of && on purpose of order: it then runs on every render. With mayArchive
  // first, a false value would skip the useCan call and break React's rule that hooks run in the
  // same order each time.
  const mayDelete = useCan('inventory.adjust') && mayArchive;
  const selection = useSelection();
  const [isMoreOpen, setMoreOpen] = useState(false);
  const [isShelfOpen, setShelfOpen] = useState(false);
  // Follows the window as it is resized or turned. It tells the editor whether it sits beside the
  // list, and the list whether to mark the open row.
  const isBeside = useWindowDimensions().width >= breakpoints.tablet;
  const [filters, setFilters] = useState({ query: '', category: ALL, state: ALL, station: ALL });
  // Has three meanings: undefined is no editor, an empty object is the form for a new dish, and an
  // object with an id is an existing dish. Test the object itself for "is it open", not its id.
  const [opened, setOpened] = useState<{ id?: string } | undefined>(
    productId ? { id: productId } : opensNew ? {} : undefined,
  );
  /** Who adds one drink adds the next one, too. */
  const [last, setLast] = useState<Pick<TypedDish, 'category' | 'station'>>();
  // Where guests sit down to eat, most dishes are cooked.
  const usual = vertical.food?.countsSuppliesApart ? { category: 'Menu', station: 'kitchen' } : undefined;
  /** Stands first until somebody looks for something else: who saves a dish wants to see it. */
  const [savedId, setSavedId] = useState<string>();
  // Translates the choices on screen into a query. ALL becomes undefined, meaning no condition:
  // with a station chosen and the rest left on ALL, just station (and the typed query) narrows the
  // result.
  const filter = {
    ...scope,
    query: filters.query,
    categoryId: filters.category === ALL ? undefined : filters.category,
    state: filters.state === ALL ? undefined : (filters.state as MenuState),
    station: filters.station === ALL ? undefined : filters.station,
  };
  // The by list holds filters and savedId because page() reads both of them. A further value that
  // page() comes to depend on belongs there as well.
  const found = useRecordPages({
    of: scope,
    by: [filters, savedId],
    domains: ['products', 'inventory', 'operations'],
    async page(after, limit) {
      const page = await pageMenu(filter, { after, limit });
      if (!savedId) return page;
      // The saved dish is looked up on the first page alone, where after is empty, and under the
      // current filters, with its id as one more condition. Later pages add nothing in front.
      const saved = after
        ? []
        : (await pageMenu({ ...filter, productId: savedId }, { after, limit })).records;
      // Taking the saved dish out of the ordinary records keeps it from appearing twice. If it
      // would normally sit on the third page, the first page shows one row more than usual and the
      // third one row fewer. The rest of the page object is passed on unchanged, so paging
      // continues from where pageMenu stopped.
      return { ...page, records: [...saved, ...page.records.filter(({ id }) => id !== savedId)] };
    },
    count: async () =>
      isAskedOfEach(filter)
        ? (await pageMenu(filter, { after: null, limit: 1 })).records.length
        : countLocalProducts({ ...filter, isMenu: true, isWhole: true }),
  });
  // Loaded by scope without the filters, so the totals describe the branch's whole menu and stay
  // put while somebody searches.
  const { value: figures } = useLoaded({
    of: scope,
    domains: ['products', 'operations'],
    load: () => menuFigures(scope),
  });
  // Falls back to an empty list, so the category filter can be built before the categories have
  // been read.
  const { value: categories = [] } = useLoaded({
    of: scope,
    domains: ['products'],
    load: () => listLocalCategories(scope),
  });
  const menuFile = useMenuFile(scope);
  // Rebuilt on each render from the permissions. The sheet showing these entries opens only for
  // people who may edit; somebody who may just create still reaches the starter shelf from the
  // empty menu's button.
  const more = [
    ...(mayCreate
      ? [{ key: 'starter', label: 'Starter shelf', Icon: Sparkles, onPress: () => setShelfOpen(true) }]
      : []),
    ...(mayCreate
      ? [{ key: 'import', label: 'Import menu CSV', Icon: Upload, onPress: menuFile.importFile }]
      : []),
    {
      key: 'export',
      label: 'Export menu CSV',
      Icon: Download,
      onPress: menuFile.exportFile,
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
  const deletion = useMenuDeletion(scope);
  // Unloaded figures count as zero items, so the deletion entry stays away until the menu is known
  // to hold something. It is pushed last and therefore ends the list.
  if (mayDelete && (figures?.items ?? 0) > 0) {
    more.push({ key: 'delete', label: 'Delete all menu items', Icon: Trash2, onPress: deletion.ask });
  }
  // The state change is handed to leaveForms instead of being made directly, because another
  // dish's form may hold unsaved input. The editor's own close and save callbacks set the state
  // themselves.
  const open = (next: { id?: string } | undefined) => leaveForms(() => setOpened(next));
  // The editor is keyed by the dish id, or 'new', so switching dishes mounts a fresh form and
  // typed values don't carry over. A new dish starts from last, or else from the usual category
  // and station, and its barcode is reduced to digits: "480-12 3" becomes "480123". An existing
  // dish gets no barcode from the link.
  return (
    <KorvelShell
      subtitle="What you make to order, and what it costs"
      fillHeight
      showHeader
      onHeaderMore={mayEdit ? () => setMoreOpen(true) : undefined}
    >
      <View style={[atoms.grow, { flexDirection: 'row', minHeight: 0 }]}>
        <View style={atoms.fill}>
          <RecordList
            found={found}
            columns={mayEdit ? [...columns, costColumn] : columns}
            selection={mayEdit ? selection : undefined}
            hasPictures
            actions={
              <>
                <SelectedActions scope={scope} selection={selection} hasStock isMenu />
                {mayEdit ? <SellByWeight scope={scope} selection={selection} /> : null}
              </>
            }
            header={
              <>
                <KitStatGrid
                  stats={[
                    { label: 'Menu items', value: textOfCount(figures?.items), color: colors.brandDark },
                    {
                      label: 'Active recipes',
                      value: textOfCount(figures?.recipes),
                      color: colors.brandDark,
                    },
                    { label: 'Stations', value: textOfCount(figures?.stations), color: colors.brandDark },
                  ]}
                />
                {deletion.progress ? <LoadingSpinner size="sm" label={deletion.progress} /> : null}
              </>
            }
            card={(row) => (
              <ProductRow
                picture={row}
                name={row.name}
                details={
                  row.lacks ? say(recipeText(row)) : `${sayName(row.categoryName)} · ${say(recipeText(row))}`
                }
                price={row.sellingPrice}
                note={stateOf(row)}
              />
            )}
            empty={
              filters.query ||
              [filters.category, filters.state, filters.station].some((chosen) => chosen !== ALL)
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
            openId={isBeside ? opened?.id : undefined}
            exported={{ fileName: 'menu', title: 'Menu', isReadAgain: true }}
            acts={mayCreate && mayEdit ? [{ label: 'Add menu item', onPress: () => open({}) }] : undefined}
            filters={{
              fields: [
                ...productFilters(categories),
                { name: 'state', label: 'Filter menu by status', kind: 'choice', options: STATES },
                { name: 'station', label: 'Filter menu by station', kind: 'choice', options: MADE_AT },
              ],
              values: filters,
              onChange: (next) => {
                // A new search ends the special place of the dish just saved; the list then shows
                // plain results in their own order.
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
            start={{ ...(last ?? usual), barcode: opened.id ? undefined : barcode.replace(/\D/g, '') }}
            isBeside={isBeside}
            returnsToPos={returnsToPos}
            onClose={() => setOpened(undefined)}
            onSaved={(id, { category, station }) => {
              // Not awaited: the state changes below run either way, so the editor is closed
              // whether people go back to the till or stay here.
              if (returnsToPos) void dismissToRoute('/korvel/pos');
              setSavedId(id);
              // Takes precedence over the usual category and station the next time a new dish is
              // opened during this visit to the screen.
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
            // The sheet closes before the action runs, since the action may open something of its
            // own, such as the starter shelf or another route.
            setMoreOpen(false);
            onPress();
          },
        }))}
      />
      {menuFile.file ? (
        <FileReviewModal
          title="Review before saving"
          fileName={menuFile.file.name}
          open={menuFile.open}
          onSaved={menuFile.tell}
          onClose={menuFile.close}
        />
      ) : null}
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
