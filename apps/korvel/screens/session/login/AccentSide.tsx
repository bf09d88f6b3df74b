import { LinearGradient } from 'expo-linear-gradient';
import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { FeatureItemRow } from '@/apps/korvel/screens/session/landing/FeatureItem';
import { DotGrid } from '@/apps/korvel/screens/session/landing/LandingBackdrop';
import { IconGroup, promiseIcons } from '@/apps/korvel/screens/session/landing/landingIcons';
import { landingTexts } from '@/apps/korvel/screens/session/landing/landingTexts';
import type { Edition } from '@/apps/korvel/services/editions/edition';
import { inkOf, mixColors } from '@/ui/colorMix';
import { type TextDefaults, TextDefaultsContext } from '@/ui/context/textDefaults';
import { spacing } from '@/ui/tokens';

const onAccent: TextDefaults = { text: '#FFFFFF', muted: 'rgba(255,255,255,0.84)' };

/** The half of a wide card that is painted in the colour of the business. */
export function AccentSide({ vertical, children }: { vertical: Edition; children: ReactNode }) {
  const dark = inkOf(vertical.accent);
  return (
    <TextDefaultsContext value={onAccent}>
      <LinearGradient
        colors={[dark, mixColors(dark, '#06231F', 0.35)]}
        start={{ x: 0, y: 0 }}
        end={{ x: 0.6, y: 1 }}
        style={styles.side}
      >
        <View aria-hidden style={styles.dots}>
          <DotGrid rows={4} cols={7} color="rgba(255,255,255,0.2)" />
        </View>
        {children}
      </LinearGradient>
    </TextDefaultsContext>
  );
}

export function Promises({ vertical }: { vertical: Edition }) {
  const { promises } = landingTexts(vertical, { compact: false, short: true });
  return (
    <View>
      {promises.map(({ title, body }, index) => {
        const Icon = promiseIcons[index] ?? IconGroup;
        return (
          <FeatureItemRow
            key={title}
            icon={<Icon color={onAccent.text} />}
            title={title}
            body={body}
            accent={onAccent.text}
          />
        );
      })}
    </View>
  );
}

const styles = StyleSheet.create({
  side: { flex: 1, justifyContent: 'center', gap: spacing.xxxl, padding: 36 },
  dots: { position: 'absolute', top: 20, right: 20 },
});
