import type { ReactNode, Ref } from 'react';
import { Image, type ScrollView, StyleSheet, useWindowDimensions, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { useBusinessWorkspace } from '@/apps/korvel/components/workspace/BusinessWorkspaceProvider';
import { LanguageChoice } from '@/apps/korvel/components/workspace/LanguageChoice';
import type { Edition } from '@/apps/korvel/services/editions/edition';
import { businessBackground } from '@/apps/korvel/services/shell/businessBackground';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { businessTextDefaults, TextDefaultsContext } from '@/ui/context/textDefaults';
import { FieldScroller } from '@/ui/forms/FieldScroller';
import { breakpoints, colors, fontWeight, spacing } from '@/ui/tokens';

export interface SetupPageProps {
  /** Whose name and logo the page bears, where that is not the business that this device works in. */
  vertical?: Edition;
  /** Stays in place below the scrolling body. */
  footer?: ReactNode;
  children: ReactNode;
  maxWidth?: number;
  scrollRef?: Ref<ScrollView>;
}

/** The frame of the pages around the workspaces: the edition's name, the language, one column. */
export function SetupPage({ vertical, footer, children, maxWidth = 880, scrollRef }: SetupPageProps) {
  const workspace = useBusinessWorkspace();
  const { logo, name } = vertical ?? workspace.vertical;
  const insets = useSafeAreaInsets();
  const isWide = useWindowDimensions().width >= breakpoints.mobile;
  const column = [styles.column, isWide && styles.wideColumn, { maxWidth }];
  return (
    <TextDefaultsContext value={businessTextDefaults}>
      <View style={[styles.page, { paddingTop: insets.top }]}>
        <View style={styles.header}>
          <View style={[column, styles.headerRow]}>
            <Image source={logo} style={styles.logo} aria-hidden />
            <AppText translate={false} style={styles.name}>
              {name}
            </AppText>
            <LanguageChoice />
          </View>
        </View>
        <FieldScroller ref={scrollRef} keyboardShouldPersistTaps="handled" style={atoms.grow}>
          <View style={[column, styles.body]}>{children}</View>
        </FieldScroller>
        {footer ? (
          <View style={[styles.footer, { paddingBottom: Math.max(insets.bottom, spacing.md) }]}>
            <View style={column}>{footer}</View>
          </View>
        ) : null}
      </View>
    </TextDefaultsContext>
  );
}

const styles = StyleSheet.create({
  page: { flex: 1, backgroundColor: businessBackground },
  column: { width: '100%', alignSelf: 'center', paddingHorizontal: spacing.lg },
  wideColumn: { paddingHorizontal: spacing.xxl },
  header: { borderBottomWidth: 1, borderBottomColor: colors.border, backgroundColor: colors.surface },
  headerRow: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    alignContent: 'center',
    gap: spacing.sm,
    minHeight: 56,
  },
  logo: { width: 30, height: 30 },
  name: { flexGrow: 1, flexShrink: 1, fontSize: 17, lineHeight: 22, fontWeight: fontWeight.bold },
  body: { paddingVertical: spacing.xl, gap: spacing.lg },
  footer: {
    paddingTop: spacing.md,
    borderTopWidth: 1,
    borderTopColor: colors.border,
    backgroundColor: colors.surface,
  },
});
