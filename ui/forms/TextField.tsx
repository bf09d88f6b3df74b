/*
 * Draws a labelled text input in a bordered box, with room for something before and after the text
 * and a note for hint or error below. The focus state kept here drives the border and is also
 * passed to `useFieldTarget`. Props that the field does not handle itself go through
 * `useScansInField` and reach the input with what that hook returns. Focus and blur do the field's
 * own work first and then call the caller's handlers.
 */
import { type ReactNode, type Ref, useState } from 'react';
import {
  Platform,
  type StyleProp,
  StyleSheet,
  TextInput,
  type TextInputProps,
  type TextStyle,
  View,
} from 'react-native';
import { restOnScanner } from '@/platform/scanning/ScannerEar';
import { useScansInField } from '@/platform/scanning/useScansInField';
import { useFieldTarget } from '@/ui/context/GuidedField';
import { noFocusRing } from '@/ui/focusRing';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { colors, fontWeight, radii, sizing, spacing } from '@/ui/tokens';
import { FieldLabel } from './FieldLabel';
import { fieldLook } from './fieldLook';
import { selectTypedText } from './selectTypedText';
import { type FieldNotes, useFieldNote } from './useFieldNote';

export interface TextFieldProps extends Omit<TextInputProps, 'style'>, FieldNotes {
  /**
   * Also the spoken name, unless an `aria-label` is given.
   */
  label?: string;
  /** A star beside its name. Not in a form that says of other fields that they are optional. */
  required?: boolean;
  disabled?: boolean;
  /** Inside the field, before and after the text. */
  left?: ReactNode;
  right?: ReactNode;
  /** The style of the typed text. */
  textStyle?: StyleProp<TextStyle>;
  ref?: Ref<TextInput>;
}

/**
 * Whatever is taken out by name here does not reach the input by itself. `onFocus` and `onBlur`
 * are among it, so that the caller's handlers run after the field's own instead of replacing them.
 */
export function TextField({
  label,
  required = false,
  hint,
  error,
  disabled = false,
  left,
  right,
  textStyle,
  multiline,
  placeholder,
  'aria-label': name = label,
  selectTextOnFocus = false,
  onFocus,
  onBlur,
  ...input
}: TextFieldProps) {
  const [focused, setFocused] = useState(false);
  const { place, spoken, note, bringIntoSight } = useFieldNote({ hint, error });
  // A disabled field registers no name. A wrong or blank one registers no value: "  " is trimmed
  // to the empty text and becomes undefined, the same as a field with an error.
  useFieldTarget(disabled ? undefined : (label ?? name), place, {
    value: error ? undefined : input.value?.trim() || undefined,
    isFocused: focused,
    isSearch: input.inputMode === 'search',
  });
  const say = useVisibleText();
  // Spread onto the input after its name, placeholder and `editable`, so an equal prop in here
  // wins over those; the focus handlers and the style come later and win over it.
  const heard = useScansInField(input);
  return (
    <View ref={place} style={styles.column}>
      {label ? <FieldLabel label={label} required={required} /> : null}
      <View
        style={[
          styles.box,
          multiline && styles.boxMultiline,
          focused && styles.boxFocused,
          !!error && fieldLook.wrong,
          disabled && styles.boxDisabled,
        ]}
      >
        {left}
        <TextInput
          aria-label={name && say(name)}
          placeholder={placeholder && say(placeholder)}
          aria-invalid={error ? true : undefined}
          {...spoken}
          placeholderTextColor={placeholderColor}
          editable={!disabled}
          multiline={multiline}
          {...heard}
          selectTextOnFocus={selectTextOnFocus && Platform.OS !== 'web'}
          onFocus={(event) => {
            setFocused(true);
            // In a browser the input's own `selectTextOnFocus` is switched off and the selecting
            // is done here; elsewhere the input does it.
            if (selectTextOnFocus && Platform.OS === 'web') {
              selectTypedText(event.target as unknown as HTMLInputElement);
            }
            // A form brings the focus to what is wrong: its name and its error have to be in sight, too.
            if (error) bringIntoSight();
            onFocus?.(event);
          }}
          onBlur={(event) => {
            setFocused(false);
            restOnScanner();
            onBlur?.(event);
          }}
          style={[styles.input, multiline && styles.inputMultiline, textStyle, noFocusRing]}
        />
        {right}
      </View>
      {note}
    </View>
  );
}

const placeholderColor = '#6F857C';

/**
 * The box applies its styles in order, the error after the focus: a wrong field that has the focus
 * keeps the danger border, with the focus ring around it.
 */
const styles = StyleSheet.create({
  column: { gap: 5, minWidth: 0 },
  box: {
    ...fieldLook.box,
    minHeight: sizing.inputHeight,
    gap: spacing.sm,
    paddingHorizontal: spacing.md,
    borderRadius: radii.md,
  },
  boxMultiline: { alignItems: 'flex-start' },
  boxFocused: { borderColor: colors.brand, boxShadow: '0 0 0 3px rgba(46,125,122,0.16)' },
  boxDisabled: { backgroundColor: colors.surfaceSubtle, opacity: 0.7 },
  input: {
    flex: 1,
    minWidth: 0,
    alignSelf: 'stretch',
    paddingVertical: 10,
    color: colors.text,
    // Phones' browsers zoom the page into a field with smaller type.
    fontSize: 16,
    fontWeight: fontWeight.regular,
  },
  inputMultiline: { minHeight: 88, textAlignVertical: 'top' },
});
