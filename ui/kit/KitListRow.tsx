import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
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
  /** The text on the right is struck out, as it no longer counts. */
  isRightStruck?: boolean;
  chip?: ReactNode;
  onPress?: () => void;
  /** False where the title is a name and the details were said already. */
  translate?: boolean;
  /** The details take as many lines as they need, and the title two. */
  wraps?: boolean;
  /** How many lines the details may take otherwise. */
  detailLines?: number;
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
  isRightStruck = false,
  chip,
  onPress,
  translate = true,
  wraps = false,
  detailLines = 1,
  last = false,
}: KitListRowProps) {
  const lines = wraps ? undefined : detailLines;
  const dense = useKorvelDenseLayout();
  const rowStyle = [styles.row, dense && styles.rowDense, last && styles.rowLast];
  const state =
    rightSub || chip ? (
      <View style={styles.state}>
        {rightSub}
        {chip}
      </View>
    ) : null;
  const hasDetails = Boolean(subtitle || meta);
  const content = (
    <>
      {icon ? (
        <View aria-hidden style={[styles.bubble, { backgroundColor: iconBg }]}>
          {icon}
        </View>
      ) : null}
      <View style={atoms.words}>
        {/* The title has all that the amount leaves it; a long state takes its room from the details. */}
        <View style={styles.line}>
          <AppText translate={translate || 'dates'} numberOfLines={wraps ? 2 : 1} style={styles.title}>
            {title}
          </AppText>
          {right ? (
            <AppText
              translate={translate}
              numberOfLines={1}
              style={[styles.right, { color: rightColor }, isRightStruck && atoms.struck]}
            >
              {right}
            </AppText>
          ) : null}
          {hasDetails ? null : state}
        </View>
        {hasDetails ? (
          <View style={styles.line}>
            <View style={atoms.words}>
              {subtitle ? (
                <AppText translate={translate || 'dates'} numberOfLines={lines} style={styles.detail}>
                  {subtitle}
                </AppText>
              ) : null}
              {meta ? (
                <AppText translate={translate || 'dates'} numberOfLines={lines} style={styles.detail}>
                  {meta}
                </AppText>
              ) : null}
            </View>
            {state}
          </View>
        ) : null}
      </View>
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
  line: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  title: {
    flex: 1,
    minWidth: 0,
    color: colors.text,
    fontSize: 14,
    lineHeight: 19,
    fontWeight: fontWeight.semibold,
  },
  detail: { color: colors.textMuted, fontSize: 12, lineHeight: 16, fontWeight: fontWeight.regular },
  right: {
    flexShrink: 0,
    fontSize: 14,
    lineHeight: 19,
    fontWeight: fontWeight.bold,
    fontVariant: ['tabular-nums'],
  },
  state: { flexShrink: 0, flexDirection: 'row', alignItems: 'center', gap: 6 },
  chevron: { color: colors.textMuted, fontSize: 22, lineHeight: 24, fontWeight: fontWeight.medium },
});
