import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { useBusinessWorkspace } from '@/apps/korvel/components/workspace/BusinessWorkspaceProvider';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { inkOf } from '@/ui/colorMix';
import { colors, fontWeight, spacing } from '@/ui/tokens';
import { cardShadow } from './landing/cardShadow';
import { SignInPage } from './SignInPage';

export interface SignInCardProps {
  title: string;
  /** Under the title. */
  text?: ReactNode;
  /** Above the title. */
  picture?: ReactNode;
  children?: ReactNode;
}

/** The one card of the pages around the login. */
export function SignInCard({ title, text, picture, children }: SignInCardProps) {
  const { vertical } = useBusinessWorkspace();
  return (
    <SignInPage maxWidth={480}>
      <View style={[styles.card, cardShadow(vertical.accent)]}>
        {picture}
        <View style={atoms.gapXs}>
          <AppText role="heading" style={styles.title}>
            {title}
          </AppText>
          {typeof text === 'string' ? <AppText muted>{text}</AppText> : text}
        </View>
        {children}
      </View>
    </SignInPage>
  );
}

/** The colour of buttons on these pages. */
export function useSignInAccent(): string {
  return inkOf(useBusinessWorkspace().vertical.accent);
}

const styles = StyleSheet.create({
  card: { gap: spacing.lg, padding: spacing.xl, borderRadius: 28, backgroundColor: colors.surface },
  title: { fontSize: 25, lineHeight: 31, fontWeight: fontWeight.bold, letterSpacing: -0.5 },
});
