import type { ReactNode, Ref } from 'react';
import { Image, ScrollView, StyleSheet, useWindowDimensions, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { useBusinessWorkspace } from '@/apps/korvel/components/workspace/BusinessWorkspaceProvider';
import { LanguageChoice } from '@/apps/korvel/components/workspace/LanguageChoice';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { businessTextDefaults, TextDefaultsContext } from '@/ui/context/textDefaults';
import { fontWeight, spacing } from '@/ui/tokens';
import { LandingBackdrop } from './landing/LandingBackdrop';
import { LegalLinksRow } from './landing/LegalLinksRow';

export interface SignInPageProps {
  children: ReactNode;
  maxWidth: number;
  scrollRef?: Ref<ScrollView>;
}

/** The frame of the pages on which somebody signs in; it goes on where the landing page ends. */
export function SignInPage({ children, maxWidth, scrollRef }: SignInPageProps) {
  const { width, height } = useWindowDimensions();
  const insets = useSafeAreaInsets();
  const { vertical } = useBusinessWorkspace();
  return (
    <TextDefaultsContext value={businessTextDefaults}>
      <View style={[atoms.grow, { backgroundColor: vertical.soft }]}>
        <LandingBackdrop accent={vertical.accent} width={width} height={height} short={height < 600} />
        <ScrollView
          ref={scrollRef}
          keyboardShouldPersistTaps="handled"
          contentContainerStyle={[
            styles.content,
            { paddingTop: insets.top + spacing.lg, paddingBottom: insets.bottom + spacing.lg },
          ]}
        >
          <View style={[styles.column, { maxWidth }]}>
            <View style={styles.header}>
              <Image source={vertical.logo} resizeMode="contain" style={styles.logo} aria-hidden />
              <AppText translate={false} style={styles.name}>
                {vertical.name}
              </AppText>
              <LanguageChoice />
            </View>
            {children}
            <LegalLinksRow />
          </View>
        </ScrollView>
      </View>
    </TextDefaultsContext>
  );
}

const styles = StyleSheet.create({
  content: { flexGrow: 1, justifyContent: 'center', paddingHorizontal: spacing.lg },
  column: { width: '100%', alignSelf: 'center', gap: spacing.lg },
  header: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    gap: 10,
    paddingHorizontal: spacing.xs,
  },
  logo: { width: 38, height: 38 },
  name: {
    flexGrow: 1,
    flexShrink: 1,
    fontSize: 21,
    lineHeight: 26,
    fontWeight: fontWeight.bold,
    letterSpacing: -0.4,
  },
});
