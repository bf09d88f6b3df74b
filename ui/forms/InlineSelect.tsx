/*
 * Shows the chosen option in a small trigger and opens a searchable menu under the same name to
 * change it. The caller owns the choice through `selectedKey`; `useMenuTrigger` keeps whether the
 * menu is open and the rectangle of the trigger, from which the menu's place is worked out.
 * Choosing a row closes the menu and then reports the key, and the trigger changes when the caller
 * passes that key back.
 */
import ChevronDown from 'lucide-react-native/icons/chevron-down';
import type { Ref } from 'react';
import { StyleSheet, View } from 'react-native';
import { fillText } from '@/platform/values/filledText';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { innerFocusRing } from '@/ui/focusRing';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { markChosen, opensDialog, Tappable } from '@/ui/Tappable';
import { colors, fontSize, fontWeight, radii, sizing, spacing } from '@/ui/tokens';
import { fieldLook } from './fieldLook';
import { OptionMenu } from './OptionMenu';
import { placeOptionMenu } from './optionMenuPlacement';
import type { SelectOption } from './selectOption';
import { type FieldHandle, usePressedFieldNote } from './useFieldNote';
import { useMenuTrigger } from './useMenuTrigger';

export interface InlineSelectProps {
  options: readonly SelectOption[];
  /**
   * A key that no option has shows the first option, but marks no row in the menu and reports
   * nothing to the caller.
   */
  selectedKey: string;
  /**
   * Called for every row that is pressed, also for the one already chosen.
   */
  onSelect: (key: string) => void;
  /**
   * Holds for the trigger and is handed to the placement of the menu too.
   */
  minWidth?: number;
  compact?: boolean;
  /** What is wrong with the choice. */
  error?: string;
  ref?: Ref<FieldHandle>;
}

/** A small selector that always shows one of its options. */
export function InlineSelect({
  options,
  selectedKey,
  onSelect,
  minWidth = 168,
  compact = false,
  error,
  ref,
}: InlineSelectProps) {
  const { place, control, spoken, note } = usePressedFieldNote({ error, ref });
  // Takes the same `control` ref that sits on the trigger, so the menu is placed by the pressed
  // part and not by the note below it.
  const { triggerRect, window, isOpen, openMenu, closeMenu } = useMenuTrigger(control);
  const say = useVisibleText();
  // With the keys a and b, `selectedKey` b shows b, and c falls back to a. Without options this is
  // undefined: the trigger is then empty and is named "Select option".
  const shown = options.find((option) => option.key === selectedKey) ?? options[0];
  // The label is translated before it is filled in, so the sentence and the name within it are in
  // the same language.
  const name = shown ? fillText('Select {name}', { name: say(shown.label) }) : 'Select option';
  // The menu is told how much room its options want: 5 options ask for 5 * 40 + 12 = 212, and 10
  // ask for 412, which is beyond the upper limit of 288 given with it.
  return (
    <View ref={place} style={[styles.place, { minWidth }]}>
      <Tappable
        ref={control}
        {...spoken}
        aria-label={name}
        aria-expanded={isOpen}
        {...opensDialog}
        onPress={isOpen ? closeMenu : openMenu}
        hitSlop={compact ? 8 : 4}
        hoveredStyle={styles.triggerHovered}
        style={[styles.trigger, compact && styles.triggerCompact, !!error && fieldLook.wrong]}
      >
        <AppText numberOfLines={1} style={[styles.triggerText, compact && styles.triggerTextCompact]}>
          {shown?.label ?? ''}
        </AppText>
        <View style={isOpen && styles.turned}>
          <ChevronDown size={18} color={colors.textMuted} strokeWidth={2.2} />
        </View>
      </Tappable>
      {note}
      <OptionMenu
        name={name}
        visible={isOpen}
        placement={placeOptionMenu({
          window,
          trigger: triggerRect,
          minWidth,
          heightLimits: [150, 288],
          roomWanted: options.length * 40 + 12,
        })}
        options={options}
        onClose={closeMenu}
        renderOption={(option, stop) => (
          <Tappable
            {...stop}
            aria-label={option.label}
            {...markChosen(option.key === selectedKey)}
            onPress={() => {
              // The menu is closed before the caller hears of the choice, so it does not stay open
              // if `onSelect` throws.
              closeMenu();
              onSelect(option.key);
            }}
            hoveredStyle={atoms.softer}
            style={[styles.row, innerFocusRing]}
          >
            <AppText
              numberOfLines={1}
              style={[styles.rowLabel, option.key === selectedKey && styles.rowLabelActive]}
            >
              {option.label}
            </AppText>
            {option.description ? (
              <AppText numberOfLines={1} style={styles.rowDescription}>
                {option.description}
              </AppText>
            ) : null}
          </Tappable>
        )}
      />
    </View>
  );
}

/**
 * `triggerCompact` sets `minHeight` as well as `height`, because the `minHeight` of `trigger`
 * would otherwise win over a smaller height. At 28 high, the compact `hitSlop` of 8 above and
 * below gives 44 to press.
 */
const styles = StyleSheet.create({
  place: { alignSelf: 'flex-start', gap: 5 },
  trigger: {
    ...fieldLook.box,
    minHeight: sizing.controlHeight,
    gap: spacing.sm,
    paddingLeft: spacing.md,
    paddingRight: spacing.sm,
    borderRadius: radii.md,
  },
  triggerHovered: { borderColor: colors.hover },
  triggerCompact: {
    minHeight: 28,
    height: 28,
    paddingLeft: spacing.sm,
    paddingRight: 4,
    borderRadius: radii.sm,
  },
  triggerText: {
    flexGrow: 1,
    flexShrink: 1,
    minWidth: 0,
    color: colors.text,
    fontSize: fontSize.body,
    fontWeight: fontWeight.medium,
  },
  triggerTextCompact: { fontSize: fontSize.caption, lineHeight: 15 },
  turned: { transform: [{ rotate: '180deg' }] },
  row: {
    minHeight: 44,
    justifyContent: 'center',
    paddingHorizontal: spacing.sm,
    paddingVertical: 6,
    borderRadius: 10,
  },
  rowLabel: { color: colors.text, fontSize: fontSize.body, lineHeight: 18, fontWeight: fontWeight.medium },
  rowLabelActive: { color: colors.brand, fontWeight: fontWeight.bold },
  rowDescription: { color: colors.textMuted, fontSize: fontSize.caption, lineHeight: 15 },
});
