/*
 * Draws a searchable list of options in a modal layer, at a place its caller has worked out. The
 * typed search filters the options, and the matching ones are drawn by the caller's
 * `renderOption`, each with a stop that lets the arrow keys reach it. Choosing is left to those
 * rows: the menu itself knows neither which option is chosen nor what a press does. Layout,
 * content size and scrolling together decide whether a hint of further options lies over the end
 * of the list.
 */
import { LinearGradient } from 'expo-linear-gradient';
import ChevronDown from 'lucide-react-native/icons/chevron-down';
import Search from 'lucide-react-native/icons/search';
import { type ReactElement, type ReactNode, useRef, useState } from 'react';
import { FlatList, StyleSheet, TextInput, View } from 'react-native';
import { AppText } from '@/ui/AppText';
import { NamedArea } from '@/ui/context/NamedArea';
import { noFocusRing } from '@/ui/focusRing';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { ModalLayer } from '@/ui/ModalLayer';
import { type RovingStop, useRovingFocus } from '@/ui/rovingFocus';
import { colors, fontSize, radii, spacing } from '@/ui/tokens';
import type { OptionMenuPlacement } from './optionMenuPlacement';
import { filterOptions, type SelectOption } from './selectOption';

export interface OptionMenuProps {
  visible: boolean;
  placement: OptionMenuPlacement;
  name: string;
  /**
   * The keys must differ from each other, since the list tells its rows apart by them.
   */
  options: readonly SelectOption[];
  onClose: () => void;
  /** The stop's properties go to the row: the arrow keys move through the options. */
  renderOption: (option: SelectOption, stop: RovingStop) => ReactElement;
  /** Follows the options, or the line that tells that none match. */
  renderAfterOptions?: (search: string) => ReactElement | null;
  /** Whether people can add what they type as a new option. */
  canAdd?: boolean;
  /** Stays in place under the list. */
  footer?: ReactNode;
}

/** The menu of both selectors: a search field over the options that match. */
export function OptionMenu({ visible, placement, name, onClose, ...content }: OptionMenuProps) {
  // The layer takes what concerns opening, place and name, and all other properties go on to the
  // content. The search is kept in the content and not here, so that it can end with an opening.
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
      <OptionMenuContent {...content} width={placement.width} />
    </ModalLayer>
  );
}

/** Drawn anew at every opening, which empties the search. */
function OptionMenuContent({
  options,
  renderOption,
  renderAfterOptions,
  canAdd = false,
  footer,
  width,
}: Omit<OptionMenuProps, 'visible' | 'placement' | 'name' | 'onClose'> & { width: number }) {
  const [search, setSearch] = useState('');
  const say = useVisibleText();
  const matching = filterOptions(options, search);
  // Counts the matching options only, so the arrow keys follow the rows as they stand after the
  // search.
  const stopOf = useRovingFocus({ count: matching.length, current: 0 });
  // The search field is a stop as well, at the place just before the first option, which has index
  // 0.
  const searchStop = stopOf(-1);
  // The height of the list, the height of all its content and how far it is scrolled. They arrive
  // through three separate events and are kept in a ref, so that scrolling alone does not draw the
  // menu again.
  const measured = useRef({ room: 0, whole: 0, y: 0 });
  const [hasMore, setHasMore] = useState(false);
  // The list may end between two options, as if there were no others.
  function look(change: Partial<typeof measured.current>) {
    // Each event knows one of the three numbers; the other two keep their last values.
    measured.current = { ...measured.current, ...change };
    const { room, whole, y } = measured.current;
    // In a list 288 high with 412 of content, 124 is hidden at the top, so the hint shows.
    // Scrolled by 118 only 6 is left, and it goes. The check of `room` keeps the hint away when
    // the content reports its size before the list has been laid out.
    setHasMore(room > 0 && whole - room - y > LEAST_HIDDEN);
  }
  return (
    <>
      <View style={styles.searchRow}>
        {width < roomForIcon ? null : (
          <Search size={16} color={colors.textMuted} strokeWidth={2.2} aria-hidden />
        )}
        <TextInput
          ref={searchStop.ref}
          value={search}
          onChangeText={setSearch}
          placeholder={say(canAdd ? 'Search or type new…' : 'Search options…')}
          placeholderTextColor={colors.textMuted}
          autoCapitalize="none"
          autoCorrect={false}
          aria-label={say('Search options')}
          onKeyPress={({ nativeEvent }) => {
            // Only the down arrow leaves the field for the options. Other keys are not passed on,
            // so they go on serving the text, such as left and right for the cursor.
            if (nativeEvent.key === 'ArrowDown') searchStop.onKey?.(nativeEvent.key);
          }}
          style={[styles.search, noFocusRing]}
        />
      </View>
      <NamedArea kind="list" name="options" style={styles.list}>
        <FlatList
          data={matching}
          keyExtractor={(option) => option.key}
          renderItem={({ item, index }) => renderOption(item, stopOf(index))}
          ListEmptyComponent={
            <AppText style={styles.noMatch}>
              {canAdd && !search.trim() ? 'Type a name to add the first.' : 'No matching options.'}
            </AppText>
          }
          ListFooterComponent={renderAfterOptions?.(search)}
          keyboardShouldPersistTaps="handled"
          initialNumToRender={12}
          nestedScrollEnabled
          scrollEventThrottle={100}
          onLayout={({ nativeEvent }) => look({ room: nativeEvent.layout.height })}
          onContentSizeChange={(_, whole) => look({ whole })}
          onScroll={({ nativeEvent }) => look({ y: nativeEvent.contentOffset.y })}
          style={styles.list}
          contentContainerStyle={styles.listContent}
        />
        {hasMore ? (
          <LinearGradient
            pointerEvents="none"
            aria-hidden
            colors={['#FFFFFF00', '#FFFFFFF2']}
            style={styles.more}
          >
            <ChevronDown size={16} color={colors.brand} strokeWidth={2.6} />
          </LinearGradient>
        ) : null}
      </NamedArea>
      {footer}
    </>
  );
}

/**
 * In a menu narrower than this the search icon is dropped, which leaves its width to the typed
 * text. At exactly 200 it is still drawn.
 */
const roomForIcon = 200;
/** Less is the padding below the last option. */
const LEAST_HIDDEN = 8;

/**
 * `stage` has no padding, so the absolute `placement` counts from the edge of the layer. `list`
 * does not grow but may shrink: a few options make a short menu, while many give way to the search
 * row and the footer and scroll in what is left. `more` lies over the list's end and takes no room
 * from it, and with `pointerEvents` off a press there still reaches the row beneath.
 */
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
    // The search stands in line with the rows below.
    paddingHorizontal: 14,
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
  more: {
    position: 'absolute',
    left: 0,
    right: 0,
    bottom: 0,
    height: 34,
    alignItems: 'center',
    justifyContent: 'flex-end',
  },
  noMatch: {
    color: colors.textMuted,
    fontSize: fontSize.body,
    textAlign: 'center',
    paddingVertical: spacing.lg,
  },
});
