import { type ComponentProps, useId } from 'react';
import { StyleSheet, TextInput, View } from 'react-native';
import { useAppTheme } from '@/apps/mirevo/AppProvider';
import { AppText } from '@/ui/AppText';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { readableInk } from '@/ui/planner/readableInk';

export interface PlannerFieldProps extends Omit<ComponentProps<typeof TextInput>, 'style'> {
  label: string;
  error?: string | null;
  /** For the one figure that a page is about. */
  large?: boolean;
}

export function PlannerField({
  label,
  error,
  large = false,
  multiline,
  placeholder,
  ...input
}: PlannerFieldProps) {
  const { colors, mode } = useAppTheme().theme;
  const say = useVisibleText();
  const errorId = useId();
  return (
    <View style={styles.column}>
      <AppText variant="caption" muted>
        {label}
      </AppText>
      <TextInput
        {...input}
        aria-label={say(label)}
        aria-describedby={error ? errorId : undefined}
        multiline={multiline}
        placeholder={placeholder && say(placeholder)}
        placeholderTextColor={colors.muted}
        keyboardAppearance={mode}
        style={[
          styles.field,
          { borderColor: error ? colors.danger : colors.border, color: colors.text },
          multiline && styles.several,
          large && styles.large,
        ]}
      />
      {error ? (
        <AppText
          nativeID={errorId}
          variant="caption"
          aria-live="polite"
          style={{ color: readableInk(colors.danger, colors.surface) }}
        >
          {error}
        </AppText>
      ) : null}
    </View>
  );
}

const styles = StyleSheet.create({
  column: { gap: 5 },
  field: { minHeight: 48, borderWidth: 1, borderRadius: 8, padding: 12, fontSize: 16 },
  several: { minHeight: 96, textAlignVertical: 'top' },
  large: { fontSize: 40, fontWeight: '800', paddingVertical: 6 },
});
