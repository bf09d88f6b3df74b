import { useId } from 'react';
import { StyleSheet, View } from 'react-native';
import { fillText } from '@/platform/values/filledText';
import { AppText } from '@/ui/AppText';
import { cardSurface } from '@/ui/cardSurface';
import { useGuidedTarget } from '@/ui/context/guidedWalkthrough';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { motion } from '@/ui/motion';
import { Tappable } from '@/ui/Tappable';
import { colors, fontWeight, radii, shadows } from '@/ui/tokens';
import type { KitStat } from './kitStat';

export interface KitStatCardProps {
  stat: KitStat;
  compact?: boolean;
  tight?: boolean;
  dense?: boolean;
}

export function KitStatCard({ stat, compact = false, tight = false, dense = false }: KitStatCardProps) {
  const say = useVisibleText();
  const { ref, onLayout } = useGuidedTarget(`kpi:${stat.label}`);
  const valueId = useId();
  /** The normal look of one part, then that of each state in force; the later one wins. */
  const look = (part: 'card' | 'bubble' | 'icon' | 'label' | 'value' | 'sub') => [
    normalLook[part],
    dense && denseLook[part],
    compact && compactLook[part],
    tight && tightLook[part],
  ];
  const cardStyle = [
    styles.card,
    look('card'),
    stat.soft ? { backgroundColor: stat.soft, borderColor: 'transparent' } : null,
  ];
  const content = (
    <>
      <View style={[styles.top, tight && styles.topTight]}>
        {stat.icon && !tight ? (
          <View aria-hidden style={[styles.bubble, look('bubble')]}>
            <View style={look('icon')}>{stat.icon}</View>
          </View>
        ) : null}
        <AppText
          numberOfLines={2}
          adjustsFontSizeToFit
          minimumFontScale={smallestScale}
          style={[styles.label, look('label'), { color: stat.color }]}
        >
          {stat.label}
        </AppText>
      </View>
      <AppText
        nativeID={valueId}
        numberOfLines={1}
        adjustsFontSizeToFit
        minimumFontScale={smallestScale}
        style={[styles.value, look('value')]}
      >
        {stat.value}
      </AppText>
      {stat.sub ? (
        <AppText
          numberOfLines={2}
          adjustsFontSizeToFit
          minimumFontScale={smallestScale}
          style={[styles.sub, look('sub')]}
        >
          {stat.sub}
        </AppText>
      ) : null}
    </>
  );
  if (!stat.onPress) {
    return (
      <View ref={ref} onLayout={onLayout} style={cardStyle}>
        {content}
      </View>
    );
  }
  return (
    <Tappable
      ref={ref}
      onLayout={onLayout}
      onPress={stat.onPress}
      aria-label={fillText('View {name}', { name: say(stat.label) })}
      shows={{ text: stat.value, nativeID: valueId }}
      style={[cardStyle, motion]}
    >
      {content}
    </Tappable>
  );
}

const smallestScale = 0.58;

const styles = StyleSheet.create({
  card: {
    flex: 1,
    minWidth: 0,
    borderRadius: radii.lg,
    ...cardSurface,
    shadowOpacity: 0.05,
  },
  top: { flexDirection: 'row', alignItems: 'center', gap: 8, minWidth: 0 },
  topTight: { flexDirection: 'column', gap: 2 },
  bubble: {
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: colors.surface,
    shadowColor: shadows.card.shadowColor,
    shadowOpacity: 0.06,
    shadowRadius: 6,
    shadowOffset: { width: 0, height: 2 },
  },
  label: { flexShrink: 1, minWidth: 0, fontWeight: fontWeight.semibold },
  value: { color: colors.text, fontWeight: fontWeight.bold },
  // On a tint, the usual grey is too pale.
  sub: { color: '#4F655C', fontWeight: fontWeight.medium },
});

const normalLook = StyleSheet.create({
  card: { padding: 16, minHeight: 96, gap: 6 },
  bubble: { width: 34, height: 34, borderRadius: 10 },
  icon: {},
  label: { fontSize: 12, lineHeight: 16 },
  value: { fontSize: 18, lineHeight: 24 },
  sub: { fontSize: 12, lineHeight: 16 },
});

const denseLook = StyleSheet.create({
  card: { padding: 0, paddingHorizontal: 12, paddingVertical: 9, minHeight: 72, gap: 3 },
  bubble: {},
  icon: {},
  label: {},
  value: {},
  sub: {},
});

const compactLook = StyleSheet.create({
  card: {
    justifyContent: 'space-between',
    paddingHorizontal: 12,
    paddingVertical: 10,
    minHeight: 64,
    gap: 2,
  },
  bubble: { width: 26, height: 26, borderRadius: 8 },
  icon: {},
  label: { fontSize: 11, lineHeight: 14 },
  value: { fontSize: 18, lineHeight: 23 },
  sub: { fontSize: 10.5, lineHeight: 13 },
});

// No room for an icon beside words that can be read: the number leads.
const tightLook = StyleSheet.create({
  card: {
    flexDirection: 'column-reverse',
    justifyContent: 'flex-end',
    paddingHorizontal: 4,
    paddingVertical: 7,
    minHeight: 60,
    gap: 0,
  },
  bubble: {},
  icon: {},
  label: { fontSize: 10.5, lineHeight: 12, textAlign: 'center' },
  value: { fontSize: 17, lineHeight: 21, textAlign: 'center' },
  sub: { display: 'none' },
});
