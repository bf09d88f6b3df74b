import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { SearchField } from '@/apps/korvel/components/lists/SearchField';
import {
  DEFAULT_PRODUCT_ICON_KEY,
  nameOfIcon,
  PRODUCT_ICON_CATALOG,
} from '@/apps/korvel/services/catalog/productIcons';
import { isFoundIn } from '@/platform/values/searchForm';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { KeyboardSafeFormModal } from '@/ui/forms/KeyboardSafeFormModal';
import { KitEmptyState } from '@/ui/kit/KitEmptyState';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { Tappable } from '@/ui/Tappable';
import { colors, fontWeight, radii, spacing } from '@/ui/tokens';
import { ProductFallbackIcon } from './ProductFallbackIcon';

export interface ProductIconPickerModalProps {
  visible: boolean;
  productName?: string;
  selectedKey?: string;
  busy?: boolean;
  /** The owner closes the picker, once the choice is kept. */
  onSelect: (key: string) => void;
  onClose: () => void;
}

export function ProductIconPickerModal({ visible, ...content }: ProductIconPickerModalProps) {
  return (
    <KeyboardSafeFormModal
      visible={visible}
      title="Choose an icon"
      subtitle={content.productName}
      asTyped="subtitle"
      onClose={content.onClose}
      maxWidth={900}
    >
      {visible ? <Icons {...content} /> : null}
    </KeyboardSafeFormModal>
  );
}

function Icons({
  selectedKey = DEFAULT_PRODUCT_ICON_KEY,
  busy = false,
  onSelect,
}: Omit<ProductIconPickerModalProps, 'visible'>) {
  const say = useVisibleText();
  const [query, setQuery] = useState('');
  // An icon is found by its English name, and by the one that is shown.
  const icons = PRODUCT_ICON_CATALOG.map((icon) => ({ ...icon, name: nameOfIcon(icon, say) }));
  const shown = icons.filter(({ label, group, name }) => isFoundIn([label, group, name, say(group)], query));
  return (
    <>
      <SearchField placeholder="Search food, drinks, tools…" value={query} onChange={setQuery} />
      {shown.length === 0 ? <KitEmptyState title="No icon has this name." /> : null}
      <View style={styles.grid}>
        {shown.map(({ key, name }) => (
          <Tappable
            key={key}
            aria-label={`${say('Use')} ${name}`}
            aria-pressed={key === selectedKey}
            disabled={busy}
            onPress={() => onSelect(key)}
            hoveredStyle={atoms.softer}
            style={[styles.tile, key === selectedKey && atoms.chosen]}
          >
            <ProductFallbackIcon iconKey={key} size={56} />
            <AppText
              translate={false}
              numberOfLines={2}
              style={[styles.label, key === selectedKey && styles.selectedLabel]}
            >
              {name}
            </AppText>
          </Tappable>
        ))}
      </View>
    </>
  );
}

const styles = StyleSheet.create({
  grid: { flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'center', gap: spacing.sm },
  tile: {
    width: 104,
    minHeight: 108,
    alignItems: 'center',
    gap: spacing.sm,
    padding: spacing.sm,
    borderRadius: radii.lg,
    borderWidth: 1,
    borderColor: 'transparent',
  },
  label: { fontSize: 12, lineHeight: 15, textAlign: 'center' },
  selectedLabel: { color: colors.brandDark, fontWeight: fontWeight.bold },
});
