import { type ReactNode, useState } from 'react';
import { ScrollView, StyleSheet, useWindowDimensions, View } from 'react-native';
import type { Form } from '@/apps/korvel/components/forms/useForm';
import { UserFacingErrorCard } from '@/apps/korvel/components/shell/UserFacingErrorCard';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { FieldScroller } from '@/ui/forms/FieldScroller';
import { KitButton } from '@/ui/kit/KitButton';
import { breakpoints, colors, fontWeight, spacing } from '@/ui/tokens';

export interface SettingsPageProps {
  children: ReactNode;
  /** Stays in sight at the right, where there is room for it; above the rest where there is none. */
  beside?: ReactNode;
  /** The form whose changes wait for its button. */
  form?: Pick<Form<object>, 'isChanged' | 'isSaving' | 'submit' | 'failure' | 'dismissFailure'>;
  /** Once it was saved. */
  saved?: boolean;
}

/** The least width of the window that has room for both. */
const BESIDE = 980;

/** The body of one section: what it holds, and below it, always in sight, the way to save what was changed. */
export function SettingsPage({ children, beside, form, saved = false }: SettingsPageProps) {
  const { width } = useWindowDimensions();
  const isPhone = width < breakpoints.mobile;
  const isBeside = width >= BESIDE;
  return (
    <View style={styles.page}>
      <View style={atoms.sides}>
        <FieldScroller
          style={atoms.grow}
          contentContainerStyle={[styles.content, isPhone && styles.onPhone]}
          keyboardShouldPersistTaps="handled"
        >
          <View style={styles.column}>
            {beside && !isBeside ? <Folded>{beside}</Folded> : null}
            {children}
            {form?.failure ? <UserFacingErrorCard {...form.failure} onDismiss={form.dismissFailure} /> : null}
          </View>
        </FieldScroller>
        {beside && isBeside ? (
          <ScrollView style={styles.beside} contentContainerStyle={styles.besideContent}>
            {beside}
          </ScrollView>
        ) : null}
      </View>
      {form && (form.isChanged || saved) ? (
        <View style={styles.bar}>
          <View style={styles.barInner}>
            <AppText aria-live="polite" numberOfLines={1} style={[atoms.fill, styles.hint]}>
              {form.isChanged ? 'Unsaved changes' : 'Changes saved'}
            </AppText>
            {form.isChanged ? (
              <KitButton
                label={form.isSaving ? 'Saving…' : 'Save Changes'}
                busy={form.isSaving}
                onPress={form.submit}
              />
            ) : null}
          </View>
        </View>
      ) : null}
    </View>
  );
}

/** Shows the head of a long paper, so that what changes it is in reach. */
function Folded({ children }: { children: ReactNode }) {
  const [isOpen, setOpen] = useState(false);
  return (
    <View style={styles.folded}>
      <View style={[styles.paper, !isOpen && styles.head]}>{children}</View>
      <KitButton
        compact
        tone="secondary"
        label={isOpen ? 'Show less' : 'Show the whole receipt'}
        onPress={() => setOpen(!isOpen)}
      />
    </View>
  );
}

const styles = StyleSheet.create({
  folded: { alignItems: 'center', gap: spacing.sm },
  paper: { width: '100%' },
  head: { maxHeight: 230, overflow: 'hidden' },
  page: { flex: 1, minHeight: 0 },
  beside: { flexGrow: 0, flexShrink: 0, width: 340 },
  besideContent: { paddingVertical: spacing.xxl, paddingRight: spacing.lg },
  content: { padding: spacing.xxl, paddingBottom: 96 },
  onPhone: { padding: spacing.md, paddingBottom: 96 },
  column: { gap: spacing.lg, width: '100%', maxWidth: 1040, alignSelf: 'center' },
  bar: {
    paddingVertical: spacing.sm,
    paddingHorizontal: spacing.lg,
    borderTopWidth: 1,
    borderTopColor: colors.borderStrong,
    backgroundColor: colors.surface,
  },
  barInner: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: spacing.md,
    minHeight: 48,
    width: '100%',
    maxWidth: 1040,
    alignSelf: 'center',
  },
  hint: { fontWeight: fontWeight.semibold, color: colors.textMuted },
});
