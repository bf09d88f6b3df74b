import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { KitButton } from '@/ui/kit/KitButton';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { ModalLayer } from '@/ui/ModalLayer';
import { colors, radii, shadows, spacing } from '@/ui/tokens';
import { LockBadge } from './LockBadge';

export interface AuthorizationProps {
  title: string;
  /** Says what the PIN or password is asked for, in the words of the language that is shown. */
  text: string;
  /** Whether what was typed is right. Rejects with a sentence where nobody can say. */
  verify: (typed: string) => Promise<boolean>;
  onAuthorized: () => unknown;
  onCancel: () => void;
}

/** Stands over a deed until somebody has shown that they may allow it. */
export function AuthorizationLayer({
  title,
  text,
  onCancel,
  children,
}: Pick<AuthorizationProps, 'title' | 'text' | 'onCancel'> & { children: ReactNode }) {
  const say = useVisibleText();
  return (
    <ModalLayer visible onClose={onCancel} name={say(title)} closeName={say('Cancel')} style={styles.card}>
      <View style={styles.head}>
        <LockBadge />
        <AppText variant="title">{title}</AppText>
        <AppText translate={false} muted style={atoms.centered}>
          {text}
        </AppText>
      </View>
      {children}
      <KitButton label="Cancel" tone="secondary" onPress={onCancel} />
    </ModalLayer>
  );
}

const styles = StyleSheet.create({
  card: {
    ...shadows.card,
    width: '100%',
    maxWidth: 360,
    gap: spacing.lg,
    padding: spacing.xl,
    borderRadius: radii.xl,
    backgroundColor: colors.surface,
  },
  head: { alignItems: 'center', gap: spacing.xs },
});
