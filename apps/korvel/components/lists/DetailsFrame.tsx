import type { ReactNode } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import { fillText } from '@/platform/values/filledText';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { cardSurface } from '@/ui/cardSurface';
import { KeyboardSafeFormModal } from '@/ui/forms/KeyboardSafeFormModal';
import { X } from '@/ui/icons/lineIcons';
import { KitIconButton } from '@/ui/kit/KitIconButton';
import { colors, fontWeight, radii, spacing } from '@/ui/tokens';

export interface DetailsFrameProps {
  title: string;
  subtitle?: string;
  /** There is room beside the list; else it lies over it. */
  isBeside: boolean;
  /** A few facts: they need no more room than that. */
  isShort?: boolean;
  onClose: () => void;
  /** Beside the title: what else can be done with it. */
  headerRight?: ReactNode;
  footer?: ReactNode;
  testID?: string;
  children: ReactNode;
}

const SHORT = { alwaysFloating: true, maxWidth: 460 } as const;

/** Shows what is known of a record, and what can be done with it. */
export function DetailsFrame(props: DetailsFrameProps) {
  const {
    isBeside,
    isShort = false,
    title,
    subtitle,
    onClose,
    headerRight,
    footer,
    testID,
    children,
  } = props;
  if (!isBeside) {
    return (
      <KeyboardSafeFormModal
        visible
        title={title}
        subtitle={subtitle}
        asTyped="title"
        onClose={onClose}
        {...(isShort ? SHORT : undefined)}
        preferredHeight="content"
        headerRight={headerRight}
        footer={footer}
        testID={testID}
      >
        {children}
      </KeyboardSafeFormModal>
    );
  }
  return (
    <View role="region" aria-label={title} testID={testID} style={[styles.panel, !isShort && atoms.fill]}>
      <View style={styles.head}>
        <View style={atoms.fill}>
          <AppText role="heading" translate={false} numberOfLines={2} style={styles.title}>
            {title}
          </AppText>
          {subtitle ? <AppText muted>{subtitle}</AppText> : null}
        </View>
        {headerRight}
        <KitIconButton
          aria-label={fillText('Close {name}', { name: title })}
          icon={<X size={20} color={colors.brandDark} />}
          onPress={onClose}
        />
      </View>
      <ScrollView style={isShort && styles.short} contentContainerStyle={styles.body}>
        {children}
      </ScrollView>
      {footer ? <View style={styles.footer}>{footer}</View> : null}
    </View>
  );
}

const styles = StyleSheet.create({
  panel: { flexShrink: 1, minHeight: 0, overflow: 'hidden', borderRadius: radii.xl, ...cardSurface },
  short: { flexGrow: 0 },
  head: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: spacing.sm,
    padding: spacing.md,
    borderBottomWidth: 1,
    borderBottomColor: colors.border,
  },
  title: { fontSize: 18, lineHeight: 24, fontWeight: fontWeight.bold },
  body: { gap: spacing.sm, padding: spacing.md },
  footer: { padding: spacing.md, borderTopWidth: 1, borderTopColor: colors.border },
});
