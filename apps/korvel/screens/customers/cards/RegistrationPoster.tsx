import type { Ref } from 'react';
import { StyleSheet, View } from 'react-native';
import { QrCode } from '@/apps/korvel/components/customers/QrCode';
import { LazyViewShot, type ViewCapture } from '@/apps/korvel/components/printing/LazyViewShot';
import type { PosterContent } from '@/apps/korvel/services/customers/registrationPoster';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { colors, fontWeight, radii, spacing } from '@/ui/tokens';

export interface RegistrationPosterProps extends PosterContent {
  /** Takes a picture of the code alone. */
  code: Ref<ViewCapture>;
}

/** The poster that hangs at the counter, as a picture to send. */
export const RegistrationPoster = ({ businessName, url, cards, to, code }: RegistrationPosterProps) => (
  <View style={[styles.sheet, { borderColor: to }]}>
    <View style={[styles.band, { backgroundColor: to }]}>
      <AppText style={styles.kicker}>CUSTOMER REWARDS</AppText>
      <AppText translate={false} numberOfLines={2} style={styles.business}>
        {businessName}
      </AppText>
    </View>
    <View style={styles.body}>
      <AppText style={styles.headline}>SCAN TO JOIN</AppText>
      <AppText muted style={atoms.centered}>
        Register for the rewards cards you want
      </AppText>
      <LazyViewShot ref={code} options={{ format: 'png', quality: 1 }}>
        <View style={[styles.frame, { borderColor: to }]}>
          <QrCode value={url} size={146} name="Link to join" isBare color="#17241F" />
        </View>
      </LazyViewShot>
      <View style={[atoms.wrap, styles.cards]}>
        {cards.map((card) => (
          <AppText key={card} translate={false} style={[styles.card, { color: to, borderColor: to }]}>
            {card}
          </AppText>
        ))}
      </View>
      <AppText translate={false} muted numberOfLines={2} style={styles.link}>
        {url}
      </AppText>
    </View>
  </View>
);

const styles = StyleSheet.create({
  sheet: {
    width: '100%',
    maxWidth: 340,
    alignSelf: 'center',
    overflow: 'hidden',
    borderRadius: radii.xl,
    borderWidth: 1,
    backgroundColor: colors.surface,
  },
  band: { alignItems: 'center', padding: spacing.lg },
  kicker: { color: '#FFFFFF', fontSize: 11, letterSpacing: 2, fontWeight: fontWeight.bold },
  business: {
    color: '#FFFFFF',
    fontSize: 24,
    lineHeight: 30,
    textAlign: 'center',
    fontWeight: fontWeight.bold,
  },
  body: { alignItems: 'center', gap: spacing.sm, padding: spacing.lg },
  headline: { fontSize: 22, lineHeight: 28, letterSpacing: 0.5, fontWeight: fontWeight.bold },
  frame: {
    padding: 14,
    marginVertical: 4,
    borderRadius: radii.md,
    borderWidth: 2,
    backgroundColor: '#FFFFFF',
  },
  cards: { justifyContent: 'center' },
  card: {
    paddingHorizontal: 10,
    paddingVertical: 4,
    borderRadius: radii.pill,
    borderWidth: 1,
    fontSize: 12,
    fontWeight: fontWeight.bold,
  },
  link: { fontSize: 9, lineHeight: 12, textAlign: 'center' },
});
