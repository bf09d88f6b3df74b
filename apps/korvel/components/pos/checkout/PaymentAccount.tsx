import { Image, StyleSheet, View } from 'react-native';
import type { PaymentMethodSetting } from '@/apps/korvel/services/pos/paymentSettingsService';
import { AppText } from '@/ui/AppText';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { colors, fontWeight, radii, spacing } from '@/ui/tokens';

/** Where the customer sends the money: what the branch has saved for the method. */
export function PaymentAccount({ setting }: { setting: PaymentMethodSetting | undefined }) {
  const say = useVisibleText();
  if (!setting) return null;
  const { qrImageUri, accountName, accountNumber, qrReference, notes } = setting;
  const lines = [accountName, accountNumber, qrReference, notes].filter(Boolean);
  if (!qrImageUri && lines.length === 0) return null;
  return (
    <View style={styles.card}>
      {qrImageUri ? (
        <Image
          source={{ uri: qrImageUri }}
          aria-label={say('QR code to pay')}
          resizeMode="contain"
          style={styles.code}
        />
      ) : null}
      {lines.map((line) => (
        <AppText key={line} translate={false} selectable style={styles.line}>
          {line}
        </AppText>
      ))}
    </View>
  );
}

const styles = StyleSheet.create({
  card: {
    alignItems: 'center',
    gap: spacing.xs,
    padding: spacing.md,
    borderRadius: radii.md,
    borderWidth: 1,
    borderColor: colors.border,
    backgroundColor: colors.surface,
  },
  code: { width: 220, height: 220 },
  line: { textAlign: 'center', fontWeight: fontWeight.semibold },
});
