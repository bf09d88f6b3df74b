/*
 * Shows a time as two boxes for hour and minute, or as one compact box, and opens a clock in a
 * modal layer when a box is pressed. The time itself belongs to the caller: only whether the clock
 * is open is kept here. The value is split by `clockParts` for the two boxes and goes whole to the
 * compact box and to `ClockCard`. A choice in the card closes the layer and goes out through
 * `onChange`; closing the layer by itself reports nothing.
 */
import ChevronDown from 'lucide-react-native/icons/chevron-down';
import Clock from 'lucide-react-native/icons/clock';
import { type Ref, useId, useState } from 'react';
import { type StyleProp, StyleSheet, useWindowDimensions, View, type ViewStyle } from 'react-native';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { ModalLayer } from '@/ui/ModalLayer';
import { opensDialog, Tappable, type TappableProps } from '@/ui/Tappable';
import { colors, fontSize, fontWeight, radii, shadows, sizing, spacing } from '@/ui/tokens';
import { ClockCard } from './ClockCard';
import { clockParts } from './clockTime';
import { fieldLook } from './fieldLook';
import { type FieldHandle, usePressedFieldNote } from './useFieldNote';

export interface TimeDropdownProps {
  label?: string;
  /** "HH:MM" on the 24-hour clock, or the empty text for no time. */
  value: string;
  onChange: (value: string) => void;
  placeholder?: string;
  /**
   * Passed on to the clock card; the field has no clear button of its own.
   */
  allowClear?: boolean;
  /** One box instead of two. */
  compact?: boolean;
  /** What is wrong with the time. */
  error?: string;
  ref?: Ref<FieldHandle>;
}

export function TimeDropdown({
  label,
  value,
  onChange,
  placeholder,
  allowClear = true,
  compact = false,
  error,
  ref,
}: TimeDropdownProps) {
  const [open, setOpen] = useState(false);
  // Limits the picker to 82% of the window: 656 in a window 800 high.
  const { height } = useWindowDimensions();
  // Each part falls back by itself: "25:30" gives 08 and 30, "7:30" gives 08 and 00. The boxes use
  // the parts only while there is a value, so that an empty field does not look like 08:00.
  const { hour, minute } = clockParts(value);
  // An empty label counts as none here. The name is spoken even where no label is drawn.
  const name = label || 'Time';
  const say = useVisibleText();
  // A set time needs no hint. An empty placeholder is kept as it is, because `??` replaces only
  // null and undefined.
  const hint = value ? '' : (placeholder ?? 'Choose time');
  // `place` marks the whole field, `control` the box that is pressed. With two boxes only the hour
  // box gets `control` and `spoken`, so the note is tied to one control and not to both.
  const { place, control, spoken, note } = usePressedFieldNote({ hint, error, ref });
  const wrongLook = !!error && fieldLook.wrong;
  // Both boxes open the same clock, which sets hour and minute together.
  const show = () => setOpen(true);
  return (
    <View ref={place} style={[styles.column, compact ? styles.placeCompact : styles.place]}>
      {label ? (
        <AppText numberOfLines={1} style={fieldLook.label}>
          {label}
        </AppText>
      ) : null}
      {compact ? (
        <Tappable
          ref={control}
          aria-label={`${say(name)} ${value || say('not set')}`}
          {...spoken}
          {...opensDialog}
          onPress={show}
          pressedStyle={styles.boxPressed}
          hoveredStyle={styles.boxHovered}
          style={[styles.box, styles.oneBox, wrongLook]}
        >
          <View style={styles.glyph}>
            <Clock size={18} color={colors.brandDark} strokeWidth={2} />
          </View>
          <AppText numberOfLines={1} adjustsFontSizeToFit style={[styles.compactText, !value && atoms.muted]}>
            {value || 'Set time'}
          </AppText>
        </Tappable>
      ) : (
        <View style={styles.boxes}>
          <PartBox
            caption="Hour"
            name={`${say(name)} ${say('hour')}`}
            digits={value ? hour : null}
            onPress={show}
            look={wrongLook}
            ref={control}
            {...spoken}
          />
          <AppText aria-hidden style={styles.colon}>
            :
          </AppText>
          <PartBox
            caption="Minute"
            name={`${say(name)} ${say('minute')}`}
            digits={value ? minute : null}
            onPress={show}
            look={wrongLook}
          />
        </View>
      )}
      {note}
      <ModalLayer
        visible={open}
        onClose={() => setOpen(false)}
        name={label || 'Choose time'}
        closeName="Close time picker"
        style={[styles.picker, { maxHeight: height * 0.82 }]}
      >
        <ClockCard
          title={label || 'Choose time'}
          value={value}
          allowClear={allowClear}
          onChoose={(time) => {
            // The only way from the clock to `onChange`; the time is handed on unchanged.
            setOpen(false);
            onChange(time);
          }}
        />
      </ModalLayer>
    </View>
  );
}

/**
 * The picked props are what the field's note hands to its control. They are optional because the
 * minute box goes without them.
 */
interface PartBoxProps extends Pick<TappableProps, 'ref' | 'aria-describedby' | 'accessibilityHint'> {
  caption: 'Hour' | 'Minute';
  /**
   * The field's name and the part together, such as "Time in hour": the caption alone would be the
   * same in every time field.
   */
  name: string;
  /** Null while no time is set. */
  digits: string | null;
  onPress: () => void;
  /**
   * Comes last in the box's styles, so the danger border replaces the usual one.
   */
  look: StyleProp<ViewStyle>;
}

/**
 * The rest props are spread first, so the name, the press handler and the styles set here cannot
 * be overridden by them.
 */
function PartBox({ caption, name, digits, onPress, look, ...control }: PartBoxProps) {
  // Ties the pressable to the text that shows its digits. `useId` gives the hour box and the
  // minute box different ids.
  const digitsId = useId();
  // Only null turns into dashes; "00" is a time like any other.
  const text = digits ?? '--';
  return (
    <Tappable
      {...control}
      aria-label={name}
      shows={{ text, nativeID: digitsId }}
      {...opensDialog}
      onPress={onPress}
      pressedStyle={styles.boxPressed}
      hoveredStyle={styles.boxHovered}
      style={[styles.box, styles.partBox, look]}
    >
      <View>
        <AppText style={styles.caption}>{caption}</AppText>
        <AppText nativeID={digitsId} style={[styles.digits, digits === null && atoms.muted]}>
          {text}
        </AppText>
      </View>
      <ChevronDown size={16} color={colors.textMuted} strokeWidth={2.2} />
    </Tappable>
  );
}

/**
 * The full form asks for a width of at least 170, enough for two boxes that share the line evenly.
 * The compact one may shrink further, and its text gets smaller to fit. Tabular digits are equally
 * wide, so a new time does not shift the text.
 */
const styles = StyleSheet.create({
  place: { flexGrow: 1, flexShrink: 1, minWidth: 170 },
  placeCompact: { flexGrow: 1, flexShrink: 1, minWidth: 0 },
  column: { gap: 5 },
  boxes: { flexDirection: 'row', alignItems: 'center', gap: 6 },
  box: {
    ...fieldLook.box,
    borderRadius: radii.md,
  },
  boxPressed: { opacity: 0.72 },
  boxHovered: { borderColor: colors.hover },
  partBox: {
    flex: 1,
    minWidth: 0,
    minHeight: 52,
    justifyContent: 'space-between',
    paddingHorizontal: spacing.md,
    paddingVertical: 5,
  },
  oneBox: { minHeight: sizing.inputHeight, gap: spacing.sm, paddingHorizontal: spacing.sm },
  glyph: {
    width: 28,
    height: 28,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: radii.sm,
    backgroundColor: colors.accentSoft,
  },
  compactText: {
    flex: 1,
    minWidth: 0,
    color: colors.text,
    fontSize: fontSize.body,
    fontWeight: fontWeight.medium,
    fontVariant: ['tabular-nums'],
  },
  caption: {
    color: colors.textMuted,
    fontSize: 9,
    lineHeight: 12,
    letterSpacing: 0.5,
    fontWeight: fontWeight.semibold,
    textTransform: 'uppercase',
  },
  digits: {
    color: colors.text,
    fontSize: 19,
    lineHeight: 24,
    fontWeight: fontWeight.bold,
    fontVariant: ['tabular-nums'],
  },
  colon: { color: colors.textMuted, fontSize: 18, fontWeight: fontWeight.bold },
  picker: {
    width: '100%',
    maxWidth: 430,
    padding: spacing.lg,
    borderRadius: radii.xl,
    backgroundColor: colors.surface,
    ...shadows.card,
  },
});
