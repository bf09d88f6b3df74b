/*
 * Shows which rows of a table are on view and offers buttons to the neighbouring pages. It keeps
 * no page of its own: a press reports the wanted page through the callback, and the parent has to
 * pass it back in. Page and row numbers are derived afresh on each render.
 */
import { StyleSheet, View } from 'react-native';
import { AppText } from '@/ui/AppText';
import { useKeyedText } from '@/ui/language/useVisibleText';
import { Tappable } from '@/ui/Tappable';
import { colors, fontSize, fontWeight, radii, spacing } from '@/ui/tokens';

export const DEFAULT_TABLE_PAGE_SIZE = 20;
/**
 * A table with fewer rows gets no pager, even where a small page size would split it: 5 rows at 2
 * a page show none.
 */
const smallestPagedTable = 6;

export interface TablePaginationProps {
  /** The number of the page, from 1. */
  page: number;
  totalItems: number;
  onPageChange: (page: number) => void;
  pageSize?: number;
}

export function TablePagination({
  page,
  totalItems,
  onPageChange,
  pageSize = DEFAULT_TABLE_PAGE_SIZE,
}: TablePaginationProps) {
  // The hook has to run before the early return, so that the order of hooks stays the same when
  // the row count changes.
  const t = useKeyedText();
  if (totalItems < smallestPagedTable) return null;
  // The page size divides here, so it must be above zero.
  const pages = Math.max(1, Math.ceil(totalItems / pageSize));
  // A page out of range is pulled back, for instance when rows have vanished: with 45 rows at 20 a
  // page, page 9 counts as 3 and page 0 as 1. The buttons step from this number, not from the
  // prop.
  const current = Math.min(Math.max(page, 1), pages);
  const first = (current - 1) * pageSize + 1;
  // The last page may be short: page 3 of 45 rows ends at 45, not 60.
  const last = Math.min(current * pageSize, totalItems);
  return (
    <View style={styles.row}>
      <AppText
        numberOfLines={1}
        adjustsFontSizeToFit
        minimumFontScale={0.7}
        translate={false}
        style={styles.summary}
      >
        {`${first}-${last} ${t('count_of')} ${totalItems} · Page ${current} / ${pages}`}
      </AppText>
      <PagerButton
        label="Previous"
        accessibleName="Previous table page"
        disabled={current <= 1}
        onPress={() => onPageChange(current - 1)}
      />
      <PagerButton
        label="Next"
        accessibleName="Next table page"
        disabled={current >= pages}
        onPress={() => onPageChange(current + 1)}
      />
    </View>
  );
}

interface PagerButtonProps {
  label: string;
  /**
   * Says more than the visible label, which read alone would not tell what it moves.
   */
  accessibleName: string;
  disabled: boolean;
  onPress: () => void;
}

function PagerButton({ label, accessibleName, disabled, onPress }: PagerButtonProps) {
  return (
    <Tappable
      aria-label={accessibleName}
      disabled={disabled}
      onPress={onPress}
      hitSlop={4}
      style={[styles.button, disabled && styles.buttonDisabled]}
    >
      <AppText numberOfLines={1} style={styles.buttonLabel}>
        {label}
      </AppText>
    </Tappable>
  );
}

const styles = StyleSheet.create({
  row: {
    minHeight: 48,
    flexDirection: 'row',
    alignItems: 'center',
    gap: spacing.sm,
    paddingHorizontal: spacing.md,
    paddingVertical: spacing.xs,
    borderTopWidth: 1,
    borderTopColor: colors.border,
  },
  summary: {
    flex: 1,
    minWidth: 0,
    color: colors.textMuted,
    fontSize: fontSize.body,
    fontWeight: fontWeight.medium,
    fontVariant: ['tabular-nums'],
  },
  button: {
    minHeight: 44,
    minWidth: 76,
    alignItems: 'center',
    justifyContent: 'center',
    paddingHorizontal: spacing.md,
    borderRadius: radii.md,
    borderWidth: 1,
    borderColor: colors.borderStrong,
    backgroundColor: colors.surface,
  },
  buttonDisabled: { opacity: 0.4 },
  buttonLabel: { color: colors.brandDark, fontSize: fontSize.body, fontWeight: fontWeight.semibold },
});
