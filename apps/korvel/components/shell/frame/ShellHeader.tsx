import { type ReactNode, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { AppText } from '@/ui/AppText';
import { useGuidedTarget, useGuidedWalkthrough } from '@/ui/context/guidedWalkthrough';
import { ShellIcMenu } from '@/ui/icons/shellIcons';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { Tappable } from '@/ui/Tappable';
import { colors, fontSize, fontWeight, radii, shadows, spacing } from '@/ui/tokens';
import { BackButton } from './BackButton';
import type { HeaderLook } from './headerAccent';
import { ModuleHeaderAccent } from './ModuleHeaderAccent';

export interface ShellHeaderProps {
  title: string;
  subtitle?: string;
  /** The branch whose page it is, where there are several. */
  place?: string;
  look: HeaderLook;
  compact: boolean;
  /** Given where the menu is a drawer. */
  onOpenMenu?: () => void;
  /** Given where there is a way back. */
  onBack?: () => void;
  backName: string;
  /** The way to the support chat: where the title needs its room, it gives way. */
  support?: ReactNode;
  badges: ReactNode;
}

/** The room that a title needs: in less it is a letter and two dots. A short one ("POS") is whole in less. */
const ONE_WORD = 48;
const ONE_LETTER = 10;
const SUPPORT_WIDTH = 45;

export function ShellHeader(props: ShellHeaderProps) {
  const { title, subtitle, place, look, compact, onOpenMenu, onBack, backName, support, badges } = props;
  const { top } = useSafeAreaInsets();
  const { accent } = look;
  const say = useVisibleText();
  // On a phone there is room for one of the two: whose figures these are is what people have to know.
  const below = [place, subtitle && !(compact && place) ? say(subtitle) : undefined]
    .filter(Boolean)
    .join(' · ');
  const [isTight, setTight] = useState(false);
  const [hasSupport, setHasSupport] = useState(true);
  return (
    <View
      role="banner"
      style={[
        styles.header,
        compact && styles.compact,
        accent && { backgroundColor: accent.primary, shadowColor: accent.primary, borderBottomWidth: 0 },
        { paddingTop: top + (compact ? spacing.sm : spacing.md) },
      ]}
    >
      {accent ? (
        <ModuleHeaderAccent
          from={accent.gradientFrom}
          to={accent.gradientTo}
          pattern={look.pattern}
          veil={look.text === colors.textOnBrand ? accent.dark : undefined}
        />
      ) : null}
      {onOpenMenu ? <MenuButton ink={look.ink} onPress={onOpenMenu} /> : null}
      {onBack ? (
        <BackButton ink={look.ink} iconSize={20} showText={!compact} name={backName} onPress={onBack} />
      ) : null}
      <View
        onLayout={({ nativeEvent: { layout } }) =>
          setTight(layout.width < Math.min(ONE_WORD, say(title).length * ONE_LETTER))
        }
        style={[styles.words, compact && styles.compactWords, isTight && styles.unseen]}
      >
        <AppText
          role="heading"
          numberOfLines={1}
          adjustsFontSizeToFit
          minimumFontScale={0.58}
          style={[styles.title, compact && styles.compactTitle, { color: look.text }]}
        >
          {title}
        </AppText>
        {below ? (
          <AppText
            translate={false}
            // Where a badge comes later, a second line would push the whole page down.
            numberOfLines={compact ? 2 : 1}
            adjustsFontSizeToFit
            minimumFontScale={0.72}
            style={[styles.subtitle, compact && styles.compactSubtitle, { color: look.mutedText }]}
          >
            {below}
          </AppText>
        ) : null}
      </View>
      {support ? (
        <View
          onLayout={({ nativeEvent: { layout } }) => setHasSupport(layout.width >= SUPPORT_WIDTH)}
          style={styles.support}
        >
          <View style={styles.first} />
          {/* Out of sight is out of the keyboard's way, too. */}
          {hasSupport ? support : null}
        </View>
      ) : null}
      {badges}
    </View>
  );
}

function MenuButton({ ink, onPress }: { ink: string; onPress: () => void }) {
  const { active, awaitingControl } = useGuidedWalkthrough();
  const highlighted = active && awaitingControl === 'menu';
  const { ref } = useGuidedTarget('shell:menu');
  return (
    <Tappable
      ref={ref}
      aria-label={highlighted ? 'Open menu, highlighted walkthrough target' : 'Open menu'}
      onPress={onPress}
      style={[styles.menuButton, highlighted && styles.spotlight]}
    >
      <ShellIcMenu color={ink} size={22} />
    </Tappable>
  );
}

const styles = StyleSheet.create({
  unseen: { opacity: 0 },
  // The last to give way. Without a network there is one badge more, and none may be off the screen.
  words: { flexGrow: 1, flexShrink: 1, flexBasis: 'auto', minWidth: 0 },
  // A title that needs all its room doesn't touch what stands beside it.
  compactWords: { marginRight: spacing.xs },
  // Whole or not at all: what doesn't fit beside the first pixel is on a second line, out of sight.
  support: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    flexShrink: 1_000_000,
    width: SUPPORT_WIDTH,
    minWidth: 0,
    marginLeft: -spacing.xs,
    height: 44,
    overflow: 'hidden',
  },
  first: { width: 1, height: 44 },
  header: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: spacing.md,
    minHeight: 72,
    paddingHorizontal: spacing.xxl,
    paddingBottom: spacing.md,
    overflow: 'hidden',
    backgroundColor: colors.surface,
    borderBottomWidth: 1,
    borderBottomColor: colors.border,
    zIndex: 2,
  },
  compact: {
    gap: spacing.xs,
    minHeight: 60,
    paddingHorizontal: spacing.sm,
    paddingBottom: spacing.sm,
  },
  title: { fontSize: 21, lineHeight: 27, fontWeight: fontWeight.bold },
  compactTitle: { fontSize: fontSize.title, lineHeight: 23 },
  subtitle: { fontSize: fontSize.body, lineHeight: 17 },
  compactSubtitle: { fontSize: 12, lineHeight: 15 },
  menuButton: {
    width: 44,
    height: 44,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: radii.md,
  },
  spotlight: { borderWidth: 3, borderColor: '#FACC15', ...shadows.card },
});
