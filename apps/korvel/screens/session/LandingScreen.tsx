/*
 * Shows a welcome page whose slide control calls onPress. The window size becomes a shape, and the
 * shape chooses between a single column with one card and two columns side by side. Both layouts
 * take their accent from the workspace's vertical and their promises from landingTexts, and give
 * each promise an icon by its position. The short layout leaves out the tagline, the line about
 * working offline and the footer.
 */
import { ScrollView, StyleSheet, useWindowDimensions, View } from 'react-native';
import { useBusinessWorkspace } from '@/apps/korvel/components/workspace/BusinessWorkspaceProvider';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { inkOf } from '@/ui/colorMix';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { colors, fontWeight } from '@/ui/tokens';
import { BusinessModuleWordmark } from './landing/BusinessModuleWordmark';
import { cardShadow } from './landing/cardShadow';
import { FeatureItem, FeatureItemRow } from './landing/FeatureItem';
import { LandingBackdrop, LogoGlow } from './landing/LandingBackdrop';
import { LegalLinksRow } from './landing/LegalLinksRow';
import { IconGroup, IconShield, promiseIcons, ZandoroLogo } from './landing/landingIcons';
import { type LandingShape, landingShape, landingTexts } from './landing/landingTexts';
import { SlideToOpen } from './landing/SlideToOpen';

/** The first thing that somebody sees who has just installed the app. */
export function LandingScreen({ onPress }: { onPress: () => void }) {
  // Follows the window, so turning the device can change the layout while the page is open.
  const { width, height } = useWindowDimensions();
  const { vertical } = useBusinessWorkspace();
  const shape = landingShape(width, height);
  // The two layouts are different component types. When short changes, React takes one down and
  // mounts the other, so whatever state was kept inside, such as the scroll position, starts
  // afresh. The capital letter is needed for JSX to treat the variable as a component.
  const Layout = shape.short ? ShortLanding : TallLanding;
  // The backdrop comes before the layout so that it is painted beneath it.
  return (
    <View style={[atoms.grow, { backgroundColor: vertical.soft }]}>
      <LandingBackdrop accent={vertical.accent} width={width} height={height} short={shape.short} />
      <Layout shape={shape} onPress={onPress} />
    </View>
  );
}

/**
 * Shared by both layouts, which lets LandingScreen put either one in the same place.
 */
interface LayoutProps {
  shape: LandingShape;
  /**
   * Handed to SlideToOpen as onOpen; nothing else on the page calls it.
   */
  onPress: () => void;
}

/**
 * Only the phrase goes through say, and the name is joined on as it is. The finished line is
 * therefore marked as not to be translated again.
 */
function Greeting({ compact }: { compact: boolean }) {
  const { name } = useBusinessWorkspace().vertical;
  const say = useVisibleText();
  return (
    <AppText
      role="heading"
      translate={false}
      style={[styles.greeting, compact && styles.greetingCompact]}
    >{`${say('Welcome to')} ${name}`}</AppText>
  );
}

/**
 * In English this reads "Works Offline. Works Online." The spaces sit inside the template strings
 * because JSX drops white space at a line break, and the two highlighted words are nested texts so
 * that they flow in the same line.
 */
function WorksEverywhere({ accent }: { accent: string }) {
  const say = useVisibleText();
  const highlight = [atoms.bold, { color: inkOf(accent) }];
  return (
    <AppText style={styles.everywhere}>
      {`${say('Works')} `}
      <AppText style={highlight}>Offline</AppText>
      {`. ${say('Works')} `}
      <AppText style={highlight}>Online</AppText>.
    </AppText>
  );
}

/**
 * Passes compact on to its parts and adds the compact styles second in each array, so they
 * override only the keys they name. cardCompact, for example, cuts the side padding from 40 to 18
 * but keeps the background of card.
 */
function TallLanding({ shape, onPress }: LayoutProps) {
  const { vertical } = useBusinessWorkspace();
  const { accent } = vertical;
  const { compact } = shape;
  const { tagline, promises } = landingTexts(vertical, shape);
  return (
    <ScrollView contentContainerStyle={styles.page} showsVerticalScrollIndicator={false}>
      <View style={[styles.column, compact && styles.columnCompact]}>
        <View style={styles.wordmark}>
          <LogoGlow short={false} />
          <BusinessModuleWordmark compact={compact} />
        </View>
        <View style={[styles.card, compact && styles.cardCompact, cardShadow(accent)]}>
          <Greeting compact={compact} />
          <AppText muted style={[styles.tagline, compact && styles.taglineCompact]}>
            {tagline}
          </AppText>
          <WorksEverywhere accent={accent} />
          <SlideToOpen onOpen={onPress} narrow={compact} accent={accent} />
          <View style={styles.divider} />
          <View style={styles.promises}>
            {promises.map(({ title, body }, index) => {
              // Icons go by position, not by title, so reordering the promises gives them other
              // icons. A promise beyond the end of the list gets IconGroup. The title is the key
              // and so must be unique among the promises. With three promises, index 2 is the one
              // marked as last.
              const Icon = promiseIcons[index] ?? IconGroup;
              return (
                <FeatureItem
                  key={title}
                  icon={<Icon color={inkOf(accent)} />}
                  title={title}
                  body={body}
                  accent={accent}
                  last={index === promises.length - 1}
                  narrow={compact}
                />
              );
            })}
          </View>
          <View style={styles.divider} />
          <Footer accent={accent} compact={compact} />
          <View style={styles.legal}>
            <LegalLinksRow />
          </View>
        </View>
      </View>
    </ScrollView>
  );
}

/**
 * The maker's side takes the width that the watermark leaves, because only maker has flex. The
 * names are kept from translation, while the motto and "Created by" are not.
 */
function Footer({ accent, compact }: { accent: string; compact: boolean }) {
  return (
    <View style={styles.footer}>
      <View style={styles.maker}>
        <IconShield color={accent} />
        <View style={atoms.grow}>
          <AppText translate={false} style={styles.makerName}>
            Zandoro Morvane
          </AppText>
          <AppText muted style={styles.motto}>
            Your Business. Your Data. Your Way.
          </AppText>
        </View>
      </View>
      <View style={styles.watermark}>
        <View>
          <AppText muted style={styles.createdBy}>
            Created by
          </AppText>
          <AppText translate={false} style={styles.creator}>
            Zandoro
          </AppText>
        </View>
        <ZandoroLogo color={colors.text} size={compact ? 28 : 32} />
      </View>
    </View>
  );
}

/**
 * Does not read shape.compact: the wordmark and the greeting are fixed to their compact form,
 * while the slide control is told that it is not narrow. The ScrollView keeps the content within
 * reach when it is taller than the window.
 */
function ShortLanding({ shape, onPress }: LayoutProps) {
  const { vertical } = useBusinessWorkspace();
  const { accent } = vertical;
  const { promises } = landingTexts(vertical, shape);
  // The shadow appends 1F to the accent as its alpha, 31 of 255 or about 12 percent. This works
  // only while the accent is a six-digit hex colour; a short form or a colour name would give an
  // invalid value.
  return (
    <ScrollView contentContainerStyle={styles.shortPage} showsVerticalScrollIndicator={false}>
      <View style={styles.shortLeft}>
        <View style={styles.wordmark}>
          <LogoGlow short />
          <BusinessModuleWordmark compact />
        </View>
        <Greeting compact />
        <View style={styles.shortSlide}>
          <SlideToOpen onOpen={onPress} narrow={false} accent={accent} />
        </View>
      </View>
      <View style={styles.shortRight}>
        <View style={[styles.shortCard, { boxShadow: `0 16px 44px ${accent}1F` }]}>
          {promises.map(({ title, body }, index) => {
            // The same pairing by position as in the tall layout, with the same fallback.
            const Icon = promiseIcons[index] ?? IconGroup;
            // The line is drawn above each row but the first. For index 0 the style is false,
            // which React Native ignores.
            return (
              <View key={title} style={index > 0 && styles.rowDivider}>
                <FeatureItemRow
                  icon={<Icon color={inkOf(accent)} />}
                  title={title}
                  body={body}
                  accent={accent}
                />
              </View>
            );
          })}
        </View>
        <View style={styles.legal}>
          <LegalLinksRow />
        </View>
      </View>
    </ScrollView>
  );
}

/**
 * flexGrow on the two page styles fills the window, so short content is centred and longer content
 * can still grow and scroll. The column is capped: in a window 800 wide it is 680, its padding of
 * 32 on each side leaves 616 for the card, and the card's own 40 leaves 536 for the text. In the
 * compact form a window of 390 gives 358 for the card and 322 inside it.
 */
const styles = StyleSheet.create({
  page: { flexGrow: 1, alignItems: 'center', justifyContent: 'center', paddingVertical: 36 },
  column: { width: '100%', maxWidth: 680, alignItems: 'center', paddingHorizontal: 32 },
  columnCompact: { maxWidth: 460, paddingHorizontal: 16 },
  wordmark: { alignItems: 'center', justifyContent: 'center', paddingVertical: 10 },
  card: {
    alignSelf: 'stretch',
    marginTop: 28,
    paddingHorizontal: 40,
    paddingTop: 38,
    paddingBottom: 18,
    borderRadius: 32,
    backgroundColor: colors.surface,
  },
  cardCompact: { marginTop: 22, paddingHorizontal: 18, paddingTop: 26, paddingBottom: 10, borderRadius: 28 },
  greeting: {
    fontSize: 34,
    lineHeight: 40,
    fontWeight: fontWeight.bold,
    letterSpacing: -0.6,
    textAlign: 'center',
  },
  greetingCompact: { fontSize: 26, lineHeight: 31 },
  tagline: {
    alignSelf: 'center',
    marginTop: 8,
    marginBottom: 6,
    fontSize: 17,
    lineHeight: 25,
    textAlign: 'center',
  },
  taglineCompact: { maxWidth: 260, fontSize: 15.5, lineHeight: 22 },
  everywhere: { marginBottom: 22, fontSize: 14, lineHeight: 20, textAlign: 'center' },
  divider: { height: 1, marginVertical: 22, backgroundColor: colors.border },
  promises: { flexDirection: 'row', alignItems: 'stretch' },
  footer: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between', gap: 12 },
  legal: { marginTop: 12 },
  maker: { flex: 1, flexDirection: 'row', alignItems: 'center', gap: 10 },
  makerName: { fontSize: 13, lineHeight: 17, fontWeight: fontWeight.bold },
  motto: { fontSize: 11, lineHeight: 15 },
  watermark: { flexDirection: 'row', alignItems: 'center', gap: 8, opacity: 0.72 },
  createdBy: { fontSize: 10, lineHeight: 13, textAlign: 'right' },
  creator: { fontSize: 13, lineHeight: 16, fontWeight: fontWeight.bold, textAlign: 'right' },
  shortPage: {
    flexGrow: 1,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 32,
    paddingHorizontal: 32,
    paddingVertical: 16,
  },
  shortLeft: { flex: 1, maxWidth: 420, alignItems: 'center', gap: 14 },
  shortSlide: { alignSelf: 'stretch' },
  shortRight: { flex: 1, maxWidth: 440 },
  shortCard: {
    paddingHorizontal: 20,
    paddingVertical: 8,
    borderRadius: 24,
    backgroundColor: colors.surface,
  },
  rowDivider: { borderTopWidth: 1, borderTopColor: colors.border },
});
