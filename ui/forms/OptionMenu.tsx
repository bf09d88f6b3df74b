import Search from 'lucide-react-native/icons/search';
import { type ReactElement, type ReactNode, useState } from 'react';
import { FlatList, StyleSheet, TextInput, View } from 'react-native';
import { AppText } from '@/ui/AppText';
import { noFocusRing } from '@/ui/focusRing';
import { ModalLayer } from '@/ui/ModalLayer';
import { colors, fontSize, radii, spacing } from '@/ui/tokens';
import type { OptionMenuPlacement } from './optionMenuPlacement';
import { filterOptions, type SelectOption } from './selectOption';

export interface OptionMenuProps {
  visible: boolean;
  placement: OptionMenuPlacement;
  name: string;
  options: readonly SelectOption[];
  onClose: () => void;
  renderOption: (option: SelectOption) => ReactElement;
  /** Follows the options, or the line that tells that none match. */
  renderAfterOptions?: (search: string) => ReactElement | null;
  /** Stays in place under the list. */
  footer?: ReactNode;
}

/** The menu of both selectors: a search field over the options that match. */
export function OptionMenu({ visible, placement, name, onClose, ...content }: OptionMenuProps) {
  return (
    <ModalLayer
      visible={visible}
      onClose={onClose}
      name={name}
      closeName="Close options"
      dimmed={false}
      stageStyle={styles.stage}
      style={[styles.menu, placement]}
    >
      <OptionMenuContent {...content} />
    </ModalLayer>
  );
}

/** Drawn anew at every opening, which empties the search. */
function OptionMenuContent({
  options,
  renderOption,
  renderAfterOptions,
  footer,
}: Omit<OptionMenuProps, 'visible' | 'placement' | 'name' | 'onClose'>) {
  const [search, setSearch] = useState('');
  return (
    <>
      <View style={styles.searchRow}>
        <Search size={16} color={colors.textMuted} strokeWidth={2.2} />
        <TextInput
          value={search}
          onChangeText={setSearch}
          placeholder="Search options…"
          placeholderTextColor={colors.textMuted}
          autoCapitalize="none"
          autoCorrect={false}
          aria-label="Search options"
          style={[styles.search, noFocusRing]}
        />
      </View>
      <FlatList
        data={filterOptions(options, search)}
        keyExtractor={(option) => option.key}
        renderItem={({ item }) => renderOption(item)}
        ListEmptyComponent={<AppText style={styles.noMatch}>No matching options.</AppText>}
        ListFooterComponent={renderAfterOptions?.(search)}
        keyboardShouldPersistTaps="handled"
        initialNumToRender={12}
        nestedScrollEnabled
        style={styles.list}
        contentContainerStyle={styles.listContent}
      />
      {footer}
    </>
  );
}

const styles = StyleSheet.create({
  stage: { padding: 0 },
  menu: {
    position: 'absolute',
    overflow: 'hidden',
    borderRadius: radii.lg,
    borderWidth: 1,
    borderColor: colors.borderStrong,
    backgroundColor: colors.surface,
    boxShadow: '0 12px 32px rgba(13, 59, 57, 0.18)',
  },
  searchRow: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: spacing.sm,
    paddingHorizontal: spacing.md,
    borderBottomWidth: 1,
    borderBottomColor: colors.border,
  },
  search: {
    flex: 1,
    minWidth: 0,
    minHeight: 44,
    color: colors.text,
    // Phones' browsers zoom the page into a field with smaller type.
    fontSize: 16,
  },
  list: { flexGrow: 0, flexShrink: 1 },
  listContent: { padding: 6 },
  noMatch: {
    color: colors.textMuted,
    fontSize: fontSize.body,
    textAlign: 'center',
    paddingVertical: spacing.lg,
  },
});
