import Plus from 'lucide-react-native/icons/plus';
import X from 'lucide-react-native/icons/x';
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { RetailProductFormModal } from '@/apps/korvel/components/catalog/RetailProductFormModal';
import { useForm } from '@/apps/korvel/components/forms/useForm';
import { SearchField } from '@/apps/korvel/components/lists/SearchField';
import { useCan } from '@/apps/korvel/components/session/useCan';
import { UserFacingErrorCard } from '@/apps/korvel/components/shell/UserFacingErrorCard';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import { inventoryRepository } from '@/apps/korvel/offline/inventory/inventoryRepository';
import type { InventoryRow } from '@/apps/korvel/offline/inventory/types';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { draftOfSearch, suppliedGoods } from '@/apps/korvel/services/catalog/productEditorValue';
import { readOptionalNumber } from '@/apps/korvel/services/catalog/validateProductEditorValue';
import {
  readServiceConsumables,
  type ServiceConsumable,
  saveServiceConsumables,
} from '@/apps/korvel/services/inventory/serviceConsumables';
import { fillText } from '@/platform/values/filledText';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { KeyboardSafeFormModal } from '@/ui/forms/KeyboardSafeFormModal';
import { TextField } from '@/ui/forms/TextField';
import { KitButton } from '@/ui/kit/KitButton';
import { KitEmptyState } from '@/ui/kit/KitEmptyState';
import { KitListRow } from '@/ui/kit/KitListRow';
import { LoadingSpinner } from '@/ui/lists/LoadingSpinner';
import { Tappable } from '@/ui/Tappable';
import { colors, fontWeight, spacing } from '@/ui/tokens';

const MATCHES = 4;

const SERVED: Readonly<Record<string, string>> = {
  piece: 'pieces',
  load: 'loads',
  pair: 'pairs',
  hour: 'hours',
  session: 'sessions',
  service: 'services',
  test: 'tests',
  laboratory: 'tests',
  package: 'packages',
};
/**
 * Names what uses up consumables: a service that is sold by the kilo does so by the kilo, however many loads
 * that is.
 */
const servedBy = (unit: string): string => SERVED[unit] ?? (unit || 'services');

interface ServiceConsumablesModalProps {
  service: Pick<InventoryRow, 'id' | 'businessId' | 'branchId' | 'productId' | 'name' | 'unit'>;
  onClose: () => void;
}

/** Sets what a service uses up. Nothing can be saved before it is known what there was. */
export function ServiceConsumablesModal({ service, onClose }: ServiceConsumablesModalProps) {
  const scope = { businessId: service.businessId, branchId: service.branchId };
  const [opened] = useState(() => readServiceConsumables(scope, service.productId));
  const known = useLoaded({ of: service.id, load: () => opened });
  if (known.value) {
    return <ConsumablesForm scope={scope} service={service} known={known.value} onClose={onClose} />;
  }
  return (
    <KeyboardSafeFormModal
      visible
      title="Consumables"
      subtitle={service.name}
      asTyped="subtitle"
      preferredHeight="content"
      onClose={onClose}
    >
      {known.state === 'loading' ? (
        <LoadingSpinner />
      ) : (
        <KitEmptyState title="This list could not be read." />
      )}
    </KeyboardSafeFormModal>
  );
}

type Line = Omit<ServiceConsumable, 'quantity' | 'serves'> & { quantity: string; serves: string };

const keyOf = ({ productId, variantId }: Pick<Line, 'productId' | 'variantId'>) => variantId || productId;

function ConsumablesForm({
  scope,
  service,
  known,
  onClose,
}: ServiceConsumablesModalProps & { scope: BranchScope; known: readonly ServiceConsumable[] }) {
  const [query, setQuery] = useState('');
  const [missing, setMissing] = useState<string>();
  const mayAdd = useCan('products.create');
  const form = useForm({
    start: {
      lines: known.map(
        (line): Line => ({ ...line, quantity: String(line.quantity), serves: String(line.serves) }),
      ),
    },
    save: ({ lines }) =>
      saveServiceConsumables(
        scope,
        service.productId,
        lines.map((line) => ({
          ...line,
          quantity: readOptionalNumber(line.quantity) ?? 0,
          serves: readOptionalNumber(line.serves) ?? 0,
        })),
      ),
    failedTitle: 'Consumables were not saved',
    onSaved: onClose,
  });
  const { lines } = form.values;
  const text = query.trim();
  const { value: search } = useLoaded({
    of: scope,
    by: text,
    domains: ['products'],
    load: async () => {
      const page = text && (await inventoryRepository.page({ ...scope, query: text }, { limit: MATCHES }));
      return { text, records: page ? page.records : [] };
    },
  });
  const found = search?.records ?? [];
  const offered = found.filter(({ id }) => !lines.some((line) => keyOf(line) === id));
  const change = (key: string, part: Partial<Line>) =>
    form.change({ lines: lines.map((line) => (keyOf(line) === key ? { ...line, ...part } : line)) });

  function add({
    productId,
    variantId,
    name,
    unit,
  }: Pick<InventoryRow, 'productId' | 'variantId' | 'name' | 'unit'>) {
    form.change({ lines: [...lines, { productId, variantId, name, unit, quantity: '1', serves: '5' }] });
    setQuery('');
  }

  return (
    <KeyboardSafeFormModal
      visible
      title="Consumables"
      subtitle={service.name}
      asTyped="subtitle"
      preferredHeight="content"
      onClose={() => form.leave(onClose)}
      maxWidth={560}
      footer={
        <KitButton label="Save" busy={form.isSaving} disabled={!form.isChanged} onPress={form.submit} />
      }
    >
      {form.failure ? <UserFacingErrorCard {...form.failure} onDismiss={form.dismissFailure} /> : null}
      <SearchField value={query} onChange={setQuery} placeholder="Search and add consumable" />
      {offered.map((item) => (
        <KitListRow
          key={item.id}
          translate={false}
          title={item.name}
          icon={<Plus size={18} color={colors.brand} />}
          subtitle={item.categoryName}
          onPress={() => add(item)}
        />
      ))}
      {text && search?.text === text && found.length === 0 ? (
        <View style={atoms.gapSm}>
          <AppText muted>{fillText('Nothing in stock is called "{text}".', { text })}</AppText>
          {mayAdd ? (
            <KitButton
              tone="secondary"
              label={fillText('Add "{text}" to the stock', { text })}
              onPress={() => setMissing(text)}
            />
          ) : null}
        </View>
      ) : lines.length === 0 && !text ? (
        <AppText muted>No consumables added yet.</AppText>
      ) : null}
      {lines.map((line) => {
        const key = keyOf(line);
        return (
          <View key={key} style={styles.line}>
            <View style={atoms.line}>
              <AppText translate={false} numberOfLines={2} style={styles.name}>
                {line.name}
              </AppText>
              <Tappable
                aria-label={fillText('Remove {name}', { name: line.name })}
                hitSlop={8}
                onPress={() => form.change({ lines: lines.filter((other) => keyOf(other) !== key) })}
              >
                <X size={18} color={colors.textMuted} />
              </Tappable>
            </View>
            <View style={atoms.line}>
              <View style={atoms.fill}>
                <TextField
                  aria-label={fillText('{name} quantity', { name: line.name })}
                  inputMode="decimal"
                  selectTextOnFocus
                  value={line.quantity}
                  onChangeText={(quantity) => change(key, { quantity })}
                  right={
                    <AppText translate={false} muted>
                      {line.unit}
                    </AppText>
                  }
                />
              </View>
              <AppText muted>lasts for</AppText>
              <View style={atoms.fill}>
                <TextField
                  aria-label={fillText('{name} lasts for', { name: line.name })}
                  inputMode="numeric"
                  selectTextOnFocus
                  value={line.serves}
                  onChangeText={(serves) => change(key, { serves })}
                  right={<AppText muted>{servedBy(service.unit)}</AppText>}
                />
              </View>
            </View>
          </View>
        );
      })}
      {missing ? (
        <RetailProductFormModal
          scope={scope}
          draft={{ ...suppliedGoods, ...draftOfSearch(missing) }}
          onSaved={({ id, name, unit }) => add({ productId: id, name, unit })}
          onClose={() => setMissing(undefined)}
        />
      ) : null}
    </KeyboardSafeFormModal>
  );
}

const styles = StyleSheet.create({
  line: { gap: spacing.sm, paddingVertical: spacing.sm },
  name: { flex: 1, minWidth: 0, fontWeight: fontWeight.semibold },
});
