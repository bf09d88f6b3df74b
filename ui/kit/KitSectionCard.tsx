import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { AppText } from '@/ui/AppText';
import { cardSurface } from '@/ui/cardSurface';
import { useKorvelDenseLayout } from '@/ui/context/denseLayout';
import { useGuidedTarget } from '@/ui/context/guidedWalkthrough';
import { Tappable } from '@/ui/Tappable';
import { colors, fontWeight, radii } from '@/ui/tokens';

export interface KitSectionCardProps {
  title?: string;
  /** Says below the title what is in the card. */
  subtitle?: string;
  /** Shown only together with `onAction`. */
  actionLabel?: string;
  onAction?: () => void;
  accent?: string;
  children?: ReactNode;
  padded?: boolean;
}

export function KitSectionCard({
  title,
  subtitle,
  actionLabel,
  onAction,
  accent = colors.brand,
  children,
  padded = true,
}: KitSectionCardProps) {
  const dense = useKorvelDenseLayout();
  const { ref: sectionRef, onLayout: onSectionLayout } = useGuidedTarget(`section:${title || 'content'}`);
  const { ref: actionRef, onLayout: onActionLayout } = useGuidedTarget(`action:${actionLabel || 'none'}`);
  return (
    <View
      ref={sectionRef}
      onLayout={onSectionLayout}
      style={[styles.card, padded && (dense ? styles.paddedDense : styles.padded)]}
    >
      {title ? (
        <View style={[styles.header, !padded && styles.headerOfBareCard]}>
          <AppText
            role="heading"
            numberOfLines={1}
            adjustsFontSizeToFit
            minimumFontScale={0.62}
            style={styles.title}
          >
            {title}
          </AppText>
          {actionLabel && onAction ? (
            <Tappable
              ref={actionRef}
              onLayout={onActionLayout}
              onPress={onAction}
              hitSlop={touchRoom}
              style={styles.action}
            >
              <AppText
                numberOfLines={1}
                adjustsFontSizeToFit
                minimumFontScale={0.68}
                style={[styles.actionLabel, { color: accent }]}
              >
                {actionLabel}
              </AppText>
            </Tappable>
          ) : null}
        </View>
      ) : null}
      {subtitle ? (
        <AppText muted style={[styles.subtitle, !padded && styles.headerOfBareCard, !padded && styles.close]}>
          {subtitle}
        </AppText>
      ) : null}
      {children}
    </View>
  );
}

const touchRoom = { top: 8, bottom: 8, left: 12, right: 12 };

const styles = StyleSheet.create({
  card: {
    borderRadius: radii.xl,
    ...cardSurface,
  },
  padded: { padding: 16 },
  paddedDense: { padding: 12 },
  header: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    gap: 8,
    marginBottom: 8,
  },
  headerOfBareCard: { paddingHorizontal: 16, paddingTop: 16 },
  subtitle: { marginTop: -6, marginBottom: 10, fontSize: 12.5, lineHeight: 17 },
  close: { paddingTop: 0 },
  title: { flexShrink: 1, minWidth: 0, color: colors.text, fontSize: 14, fontWeight: fontWeight.bold },
  // Room for a finger without a taller header.
  action: {
    flexShrink: 0,
    maxWidth: '50%',
    marginVertical: -8,
    marginRight: -8,
    paddingVertical: 8,
    paddingHorizontal: 8,
    borderRadius: radii.sm,
  },
  actionLabel: { fontSize: 11, lineHeight: 16, fontWeight: fontWeight.bold },
});
