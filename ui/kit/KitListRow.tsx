import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { AppText } from '@/ui/AppText';
import { useKorvelDenseLayout } from '@/ui/context/denseLayout';
import { Tappable } from '@/ui/Tappable';
import { colors, fontWeight, radii } from '@/ui/tokens';

export interface KitListRowProps {
  icon?: ReactNode;
  iconBg?: string;
  title: string;
  subtitle?: string;
  meta?: string;
  right?: string;
  rightSub?: ReactNode;
  rightColor?: string;
  chip?: ReactNode;
  onPress?: () => void;
  /** False for names and whatever else must stay as written. */
  translate?: boolean;
  /** Removes the line under the row. */
  last?: boolean;
}

export function KitListRow({
  icon,
  iconBg = colors.accentSoft,
  title,
  subtitle,
  meta,
  right,
  rightSub,
  rightColor = colors.text,
  chip,
  onPress,
  translate = true,
  last = false,
}: KitListRowProps) {
  const dense = useKorvelDenseLayout();
  const rowStyle = [styles.row, dense && styles.rowDense, last && styles.rowLast];
  const content = (
    <>
      {icon ? (
        <View aria-hidden style={[styles.bubble, { backgroundColor: iconBg }]}>
          {icon}
        </View>
      ) : null}
      <View style={styles.body}>
        <AppText translate={translate} numberOfLines={1} style={styles.title}>
          {title}
        </AppText>
        {subtitle ? (
          <AppText translate={translate} numberOfLines={1} style={styles.subtitle}>
            {subtitle}
          </AppText>
        ) : null}
        {meta ? (
          <AppText translate={translate} numberOfLines={1} style={styles.meta}>
            {meta}
          </AppText>
        ) : null}
      </View>
      {right || rightSub || chip ? (
        <View style={styles.end}>
          {right ? (
            <AppText translate={translate} numberOfLines={1} style={[styles.right, { color: rightColor }]}>
              {right}
            </AppText>
          ) : null}
          {rightSub}
          {chip}
        </View>
      ) : null}
      {onPress ? (
        <AppText aria-hidden style={styles.chevron}>
          ›
        </AppText>
      ) : null}
    </>
  );
  if (!onPress) return <View style={rowStyle}>{content}</View>;
  return (
    <Tappable onPress={onPress} style={rowStyle}>
      {content}
    </Tappable>
  );
}

const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    paddingVertical: 12,
    borderBottomWidth: 1,
    borderBottomColor: colors.border,
  },
  rowDense: { paddingVertical: 8, gap: 10 },
  rowLast: { borderBottomWidth: 0 },
  bubble: {
    width: 40,
    height: 40,
    borderRadius: radii.pill,
    alignItems: 'center',
    justifyContent: 'center',
  },
  body: { flex: 1, minWidth: 0, gap: 2 },
  title: { color: colors.text, fontSize: 13, lineHeight: 18, fontWeight: fontWeight.semibold },
  subtitle: { color: colors.textMuted, fontSize: 11, lineHeight: 15, fontWeight: fontWeight.medium },
  meta: { color: colors.textMuted, fontSize: 12, lineHeight: 16, fontWeight: fontWeight.regular },
  end: { flexShrink: 0, alignItems: 'flex-end', gap: 4 },
  right: { fontSize: 13, lineHeight: 18, fontWeight: fontWeight.bold, fontVariant: ['tabular-nums'] },
  chevron: { color: colors.textMuted, fontSize: 22, lineHeight: 24, fontWeight: fontWeight.medium },
});
