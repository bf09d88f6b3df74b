/*
 * Supplies the pieces the catalogue is drawn from: buttons, filter pills, logo tiles, chips and a
 * glow. Their text is marked as not to be translated, and the dark look comes from the fixed
 * palette. They hold no state: pills and single buttons report presses to the caller, while
 * LinkButtons opens its links itself.
 */
import { Image, StyleSheet, View } from 'react-native';
import Svg, { Defs, Ellipse, RadialGradient, Stop } from 'react-native-svg';
import { openLink } from '@/platform/page/links';
import { AppText } from '@/ui/AppText';
import { markChosen, Tappable } from '@/ui/Tappable';
import type { AppLink } from './appLinks';
import type { LauncherApp } from './apps';
import { palette } from './cataloguePalette';

export interface CatalogueButtonProps {
  /** English whatever the language of the app, as the whole catalogue. */
  caption: string;
  /**
   * Falls back to the caption. Give it where the caption doesn't name the app, as "Android APK" is
   * spoken as "Download Korvel Android APK".
   */
  spoken?: string;
  /**
   * Text put before the caption with two spaces; screen readers get only the spoken label, without
   * it.
   */
  icon?: string;
  onPress: () => void;
}

function PrimaryButton({ caption, spoken = caption, icon, onPress }: CatalogueButtonProps) {
  return (
    <Tappable
      translate={false}
      aria-label={spoken}
      onPress={onPress}
      style={[styles.button, styles.filled]}
      hoveredStyle={styles.filledHovered}
    >
      <AppText translate={false} style={[styles.buttonText, { color: palette.inkOnTeal }]}>
        {icon ? `${icon}  ${caption}` : caption}
      </AppText>
    </Tappable>
  );
}

export function GhostButton({ caption, spoken = caption, icon, onPress }: CatalogueButtonProps) {
  return (
    <Tappable
      translate={false}
      aria-label={spoken}
      onPress={onPress}
      style={styles.button}
      hoveredStyle={styles.ghostHovered}
    >
      <AppText translate={false} style={styles.buttonText}>
        {icon ? `${icon}  ${caption}` : caption}
      </AppText>
    </Tappable>
  );
}

/** The first is what most people come for. */
export function LinkButtons({ links }: { links: readonly AppLink[] }) {
  // Only the position decides which button is filled, so the links must arrive best first, as
  // mainLinksOf sorts them for the device. Labels are the keys and must differ within one list. An
  // empty list draws nothing.
  return links.map(({ label, spoken, url }, index) => {
    const Shape = index === 0 ? PrimaryButton : GhostButton;
    return <Shape key={label} caption={label} spoken={spoken} onPress={() => void openLink(url)} />;
  });
}

export function FilterPill({
  label,
  active,
  onPress,
}: {
  label: string;
  active: boolean;
  onPress: () => void;
}) {
  // An active pill gets no hover style, because the dark hover background would otherwise lie
  // under its dark text.
  return (
    <Tappable
      {...markChosen(active)}
      translate={false}
      aria-label={label}
      onPress={onPress}
      style={[styles.pill, active && styles.filled]}
      hoveredStyle={active ? undefined : styles.ghostHovered}
    >
      <AppText translate={false} style={[styles.buttonText, active && { color: palette.inkOnTeal }]}>
        {label}
      </AppText>
    </Tappable>
  );
}

export function LogoTile({ app, size }: { app: LauncherApp; size: number }) {
  // Corners and lettering scale with the tile: a size of 100 gives a radius of 28 and a mark of 40
  // on a line of 50.
  const shape = { width: size, height: size, borderRadius: size * 0.28 };
  if (app.logo) {
    const spoken = `${app.name} logo`;
    return <Image source={app.logo} aria-label={spoken} resizeMode="contain" style={shape} />;
  }
  return (
    <View style={[shape, styles.mark, { backgroundColor: app.accent }]}>
      <AppText translate={false} style={{ color: '#ffffff', fontSize: size * 0.4, lineHeight: size * 0.5 }}>
        {app.mark}
      </AppText>
    </View>
  );
}

export function Chips({ labels }: { labels: readonly string[] }) {
  return (
    <View style={styles.chips}>
      {labels.map((label) => (
        <AppText key={label} translate={false} variant="caption" style={styles.chip}>
          {label}
        </AppText>
      ))}
    </View>
  );
}

/** A soft light behind whatever stands in its middle. */
export function TealGlow({ id, width, height }: { id: string; width: number; height: number }) {
  // The ellipse finds its gradient by id. On the web, ids belong to the whole page, so glows shown
  // together need different ones. The light fades from 0.32 in the middle to nothing at the rim,
  // so the edge of the box doesn't show.
  return (
    <Svg width={width} height={height} aria-hidden>
      <Defs>
        <RadialGradient id={id}>
          <Stop offset="0" stopColor={palette.brightTeal} stopOpacity={0.32} />
          <Stop offset="1" stopColor={palette.brightTeal} stopOpacity={0} />
        </RadialGradient>
      </Defs>
      <Ellipse cx={width / 2} cy={height / 2} rx={width / 2} ry={height / 2} fill={`url(#${id})`} />
    </Svg>
  );
}

/**
 * Later entries in a style array win, so filled must follow button or pill to replace the border
 * colour. The pill's radius of 22 is half its least height of 44, which makes its ends round. The
 * chip is a text element, and iOS clips a text's background to its rounded corners only when
 * overflow is hidden.
 */
const styles = StyleSheet.create({
  button: {
    minHeight: 44,
    justifyContent: 'center',
    alignItems: 'center',
    paddingHorizontal: 16,
    borderWidth: 1,
    borderRadius: 12,
    borderColor: palette.border,
  },
  filled: { backgroundColor: palette.teal, borderColor: palette.teal },
  filledHovered: { backgroundColor: palette.brightTeal, borderColor: palette.brightTeal },
  ghostHovered: { borderColor: palette.brightTeal, backgroundColor: palette.cardHovered },
  buttonText: { color: palette.text, fontWeight: '700' },
  pill: {
    minHeight: 44,
    justifyContent: 'center',
    paddingHorizontal: 18,
    borderWidth: 1,
    borderRadius: 22,
    borderColor: palette.border,
  },
  mark: { alignItems: 'center', justifyContent: 'center' },
  chips: { flexDirection: 'row', flexWrap: 'wrap', gap: 6 },
  chip: {
    paddingHorizontal: 10,
    paddingVertical: 5,
    borderRadius: 12,
    overflow: 'hidden',
    color: palette.text,
    backgroundColor: palette.cardHovered,
  },
});
