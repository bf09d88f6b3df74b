import { type Ref, useId, useImperativeHandle, useRef } from 'react';
import { AccessibilityInfo, Platform, StyleSheet, type View } from 'react-native';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { colors } from '@/ui/tokens';
import { useScrollToField } from './FieldScroller';

/** What a form can do with a field that holds no typed text. */
export interface FieldHandle {
  focus: () => void;
}

export interface FieldNotes {
  /** A sentence under the field that tells what to put in it. */
  hint?: string;
  /** What is wrong with the value; takes the hint's place. */
  error?: string;
}

/**
 * The line under a field. No live region says it: a screen reader reads it out with the field's name, and a form brings
 * the focus there, so that it is said once.
 */
export function useFieldNote({ hint, error }: FieldNotes) {
  const id = useId();
  const say = useVisibleText();
  const place = useRef<View>(null);
  const scrollTo = useScrollToField();
  const text = error || hint;
  return {
    /** The view that holds the field, its name and its note. */
    place,
    /** Props for the control itself. */
    spoken: text
      ? Platform.OS === 'web'
        ? { 'aria-describedby': id }
        : { accessibilityHint: say(text) }
      : undefined,
    note: text ? (
      <AppText nativeID={id} style={[styles.note, !!error && atoms.danger]}>
        {text}
      </AppText>
    ) : null,
    bringIntoSight() {
      if (place.current) scrollTo(place.current);
    },
  };
}

/** The same for a field that is pressed, which a form can lead to as it does to a text. */
export function usePressedFieldNote({ ref, ...notes }: FieldNotes & { ref?: Ref<FieldHandle> }) {
  const control = useRef<View>(null);
  const field = useFieldNote(notes);
  const { bringIntoSight } = field;
  useImperativeHandle(ref, () => ({
    focus() {
      control.current?.focus();
      bringIntoSight();
      if (Platform.OS !== 'web' && control.current) {
        AccessibilityInfo.sendAccessibilityEvent(control.current, 'focus');
      }
    },
  }));
  return { ...field, control };
}

const styles = StyleSheet.create({
  note: { color: colors.textMuted, fontSize: 12, lineHeight: 16 },
});
