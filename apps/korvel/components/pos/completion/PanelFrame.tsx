import { type ReactNode, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { FieldScroller } from '@/ui/forms/FieldScroller';
import { X } from '@/ui/icons/lineIcons';
import { useNewUnderFinger } from '@/ui/lateTap';
import { useStepBack } from '@/ui/ModalLayer';
import { Tappable } from '@/ui/Tappable';
import { colors, spacing } from '@/ui/tokens';
import { isTyped, type TypedTexts } from '@/ui/typedTexts';

interface PanelFrameProps {
  title?: string;
  subtitle?: string;
  asTyped?: TypedTexts;
  /** Beside the title. */
  badge?: ReactNode;
  /** Absent: there is no way back from here. */
  onClose?: () => void;
  closeName?: string;
  children: ReactNode;
  /** Stays in reach however long the rest is. */
  footer?: ReactNode;
  /**
   * The panel gets no lower while it is open. It stands on the lower edge of a phone: what is chosen in its upper part would run
   * away from the finger whenever the choice needs less room.
   */
  keepsHeight?: boolean;
}

export function PanelFrame({
  title,
  subtitle,
  asTyped,
  badge,
  onClose,
  closeName = 'Close',
  children,
  footer,
  keepsHeight = false,
}: PanelFrameProps) {
  useStepBack(onClose);
  useNewUnderFinger();
  const [highest, setHighest] = useState(0);
  const panel = (
    <View style={[styles.frame, keepsHeight && atoms.fill]}>
      {title ? (
        <View style={styles.head}>
          <View style={atoms.fill}>
            <AppText translate={!isTyped('title', asTyped)} variant="title">
              {title}
            </AppText>
            {subtitle ? (
              <AppText translate={!isTyped('subtitle', asTyped)} muted>
                {subtitle}
              </AppText>
            ) : null}
          </View>
          {badge}
          {onClose ? (
            <Tappable aria-label={closeName} onPress={onClose} style={styles.close}>
              <X size={20} color={colors.textMuted} />
            </Tappable>
          ) : null}
        </View>
      ) : null}
      <FieldScroller
        style={[styles.scroller, keepsHeight && styles.growing]}
        contentContainerStyle={[styles.body, title ? styles.underHead : undefined]}
        keyboardShouldPersistTaps="handled"
      >
        {children}
      </FieldScroller>
      {footer ? <View style={styles.footer}>{footer}</View> : null}
    </View>
  );
  if (!keepsHeight) return panel;
  return (
    <View
      onLayout={({ nativeEvent: { layout } }) => setHighest((before) => Math.max(before, layout.height))}
      style={styles.kept}
    >
      {/* Holds the panel up from beside it, so that a keyboard can still press it together. */}
      <View style={{ height: highest }} />
      {panel}
    </View>
  );
}

const styles = StyleSheet.create({
  frame: { flexShrink: 1 },
  kept: { flexDirection: 'row', flexShrink: 1, minHeight: 0 },
  head: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: spacing.md,
    padding: spacing.lg,
    paddingBottom: spacing.sm,
  },
  close: {
    width: 44,
    height: 44,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 22,
    backgroundColor: colors.accentSoft,
  },
  // On a phone that lies on its side, the keyboard leaves no room for more than the field: the buttons are below it then.
  scroller: { flexGrow: 0, flexShrink: 1, minHeight: 80 },
  growing: { flexGrow: 1 },
  body: { gap: spacing.lg, padding: spacing.lg },
  underHead: { paddingTop: spacing.xs },
  footer: {
    gap: spacing.sm,
    padding: spacing.lg,
    paddingTop: spacing.md,
    borderTopWidth: 1,
    borderTopColor: colors.border,
  },
});
