import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { KitButton } from '@/ui/kit/KitButton';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { ModalLayer } from '@/ui/ModalLayer';
import { colors, radii, shadows, spacing } from '@/ui/tokens';
import { LockBadge } from './LockBadge';
import { PinPad } from './PinPad';
import { usePinEntry } from './usePinEntry';

export interface OwnerPinPromptProps {
  title: string;
  /** What it is asked for, in the words of the language that is shown. */
  text: string;
  verify: (pin: string) => Promise<boolean>;
  onAuthorized: () => unknown;
  onCancel: () => void;
  /** Another way to the same end. */
  children?: ReactNode;
}

export function OwnerPinPrompt({
  title,
  text,
  verify,
  onAuthorized,
  onCancel,
  children,
}: OwnerPinPromptProps) {
  const say = useVisibleText();
  const entry = usePinEntry({ verify, onAuthorized });
  return (
    <ModalLayer visible onClose={onCancel} name={say(title)} closeName={say('Cancel')} style={styles.card}>
      <View style={styles.head}>
        <LockBadge />
        <AppText variant="title">{title}</AppText>
        <AppText translate={false} muted style={atoms.centered}>
          {text}
        </AppText>
      </View>
      <PinPad takesFocus entry={entry} />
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
