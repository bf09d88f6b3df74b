/*
 * Shows a date as a pressable field and opens a calendar in a modal layer to choose another. The
 * caller holds the date as text: every render parses `value`, and both the text in the field and
 * the day marked in the calendar come from that one parse. The only state kept here is whether the
 * calendar is open. A choice closes it and goes to `onChange`, so the field changes once the
 * caller passes the new `value` back.
 */
import CalendarDays from 'lucide-react-native/icons/calendar-days';
import ChevronDown from 'lucide-react-native/icons/chevron-down';
import { type Ref, useId, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { ModalLayer } from '@/ui/ModalLayer';
import { opensDialog, Tappable } from '@/ui/Tappable';
import { colors, fontSize, fontWeight, radii, shadows, sizing, spacing } from '@/ui/tokens';
import { CalendarCard } from './CalendarCard';
import { formatShortDate, parseDateOnly } from './calendarDates';
import { fieldLook } from './fieldLook';
import { type FieldHandle, type FieldNotes, usePressedFieldNote } from './useFieldNote';

export interface DateInputProps extends FieldNotes {
  label?: string;
  /** "YYYY-MM-DD", or the empty text for no date. */
  value: string;
  onChange: (value: string) => void;
  /**
   * Also names the field and its calendar for screen readers where there is no `label`.
   */
  placeholder?: string;
  /**
   * Draws the star, and only beside a `label`. It checks nothing and does not turn `allowClear`
   * off.
   */
  required?: boolean;
  allowClear?: boolean;
  /** For toolbars and dense rows. */
  compact?: boolean;
  /** For the cells of report tables; wins over `compact`. */
  micro?: boolean;
  ref?: Ref<FieldHandle>;
}

export function DateInput({
  label,
  value,
  onChange,
  placeholder = 'Choose date',
  required = false,
  allowClear = true,
  compact = false,
  micro = false,
  hint,
  error,
  ref,
}: DateInputProps) {
  const [open, setOpen] = useState(false);
  // The hook gets the caller's `ref`, so the caller holds a `FieldHandle` and not the view itself.
  // `whole` goes on the outer view, `control` on the part that is pressed.
  const { place: whole, control, spoken, note } = usePressedFieldNote({ hint, error, ref });
  const say = useVisibleText();
  // With a label, the label is the spoken name, and this id ties the shown date to the field as
  // its content. Without one the text is the name itself, so `shows` is left out.
  const textId = useId();
  const selected = parseDateOnly(value);
  // Where the parse gives no date, the placeholder takes its place, in the muted colour and
  // translated as an ordinary phrase rather than as a date.
  const text = selected ? formatShortDate(selected) : placeholder;
  // `micro` is tested first, so with both flags set the field has the micro measures; `compact`
  // then still makes the label smaller and keeps the field from growing.
  const size = micro ? microSize : compact ? compactSize : normalSize;
  const place = micro
    ? [styles.placeTight, !compact && styles.placeFilling]
    : compact
      ? styles.placeTight
      : styles.place;
  return (
    <View ref={whole} style={place}>
      {label ? (
        <AppText
          numberOfLines={1}
          adjustsFontSizeToFit
          minimumFontScale={0.7}
          style={[fieldLook.label, compact && styles.labelCompact]}
        >
          {say(label)}
          {required ? <AppText style={styles.requiredMark}> *</AppText> : null}
        </AppText>
      ) : null}
      <Tappable
        ref={control}
        aria-label={label || text}
        shows={label ? { text, nativeID: textId } : undefined}
        accessibilityHint="Opens a calendar date picker"
        {...spoken}
        {...opensDialog}
        aria-expanded={open}
        onPress={() => setOpen(true)}
        pressedStyle={styles.fieldPressed}
        hoveredStyle={styles.fieldHovered}
        hitSlop={micro ? 8 : undefined}
        style={[styles.field, size.field, !!error && fieldLook.wrong]}
      >
        <View style={[styles.glyph, size.glyph]}>
          <CalendarDays size={size.glyphSize} color={colors.brandDark} strokeWidth={2} />
        </View>
        <AppText
          numberOfLines={1}
          adjustsFontSizeToFit
          minimumFontScale={0.58}
          translate={selected ? 'dates' : true}
          nativeID={textId}
          style={[styles.text, size.text, !selected && atoms.muted]}
        >
          {text}
        </AppText>
        <ChevronDown size={size.chevron} color={colors.textMuted} strokeWidth={2.2} />
      </Tappable>
      {note}
      <ModalLayer
        visible={open}
        onClose={() => setOpen(false)}
        name={label || placeholder}
        closeName="Close calendar"
        style={styles.calendar}
      >
        <CalendarCard
          selected={selected}
          allowClear={allowClear}
          onChoose={(date) => {
            // Closing comes first, so the calendar goes away even if the caller's `onChange`
            // throws or leaves `value` as it was.
            setOpen(false);
            onChange(date);
          }}
        />
      </ModalLayer>
    </View>
  );
}

const styles = StyleSheet.create({
  place: { flexGrow: 1, flexShrink: 1, minWidth: 160, gap: 5, marginBottom: 8 },
  placeTight: { flexShrink: 1, minWidth: 0, gap: 4 },
  placeFilling: { flexGrow: 1 },
  labelCompact: { fontSize: 10, lineHeight: 13 },
  requiredMark: {
    color: colors.danger,
    fontSize: fontSize.caption,
    lineHeight: 15,
    fontWeight: fontWeight.bold,
  },
  field: {
    ...fieldLook.box,
  },
  fieldPressed: { opacity: 0.72 },
  fieldHovered: { borderColor: colors.hover },
  glyph: { alignItems: 'center', justifyContent: 'center', backgroundColor: colors.accentSoft },
  text: { flex: 1, minWidth: 0, color: colors.text, fontWeight: fontWeight.medium },
  calendar: {
    width: '100%',
    maxWidth: 420,
    maxHeight: '100%',
    padding: spacing.lg,
    borderRadius: radii.xl,
    backgroundColor: colors.surface,
    ...shadows.card,
  },
});

/**
 * The three sizes have the same shape, so the component reads them without asking which one it
 * got. The icon sizes are plain numbers outside the style sheet because the icons take them as
 * props.
 */
const normalSize = {
  ...StyleSheet.create({
    field: {
      minHeight: sizing.inputHeight,
      gap: spacing.sm,
      paddingHorizontal: spacing.sm,
      borderRadius: radii.md,
    },
    glyph: { width: 28, height: 28, borderRadius: radii.sm },
    text: { fontSize: fontSize.body, lineHeight: 18 },
  }),
  glyphSize: 20,
  chevron: 16,
};

const compactSize = {
  ...StyleSheet.create({
    field: { minHeight: 42, gap: 6, paddingHorizontal: 6, borderRadius: radii.md },
    glyph: { width: 22, height: 22, borderRadius: 6 },
    text: { fontSize: 11, lineHeight: 15 },
  }),
  glyphSize: 16,
  chevron: 16,
};

/**
 * The height is fixed, so a table row keeps its height whatever the date. A `hitSlop` of 8 on each
 * side makes the 15 high field 31 high to the finger. The border width here replaces that of
 * `fieldLook.box`, since the size's style comes later in the list.
 */
const microSize = {
  ...StyleSheet.create({
    field: {
      height: 15,
      gap: 2,
      paddingHorizontal: 1,
      borderRadius: 3,
      borderWidth: StyleSheet.hairlineWidth,
    },
    glyph: { width: 11, height: 11, borderRadius: 2 },
    text: { fontSize: 5.4, lineHeight: 7 },
  }),
  glyphSize: 9,
  chevron: 8,
};
