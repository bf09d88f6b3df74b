import { Image, StyleSheet, View } from 'react-native';
import { needsReference } from '@/apps/korvel/offline/pos/paymentMethods';
import type { PaymentMethodSetting } from '@/apps/korvel/offline/pos/paymentSettingRecords';
import type { PaymentMethodKey } from '@/apps/korvel/offline/pos/types';
import { ownPicture } from '@/platform/cloud/ownPicture';
import { fillText } from '@/platform/values/filledText';
import { formatPeso } from '@/platform/values/money';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { colors, fontWeight, radii, spacing } from '@/ui/tokens';

const WALLETS: readonly PaymentMethodKey[] = ['gcash', 'maya', 'qrph'];

interface PaymentAccountProps {
  setting: PaymentMethodSetting | undefined;
  /** The amount that is paid with this method. */
  amount: number;
}

/** Shows where the customer sends the money: what the branch has saved for the method. */
export function PaymentAccount({ setting, amount }: PaymentAccountProps) {
  const say = useVisibleText();
  if (!setting) return null;
  const { key, accountName, accountNumber, qrReference, notes } = setting;
  const qrImageUri = ownPicture(setting.qrImageUri);
  const lines = [accountName, accountNumber, qrReference, notes].filter(Boolean);
  const sum = { amount: formatPeso(amount) };
  if (key === 'check') {
    return (
      <AppText muted>
        {fillText('Collect the check for {amount} and enter its check number below.', sum)}
      </AppText>
    );
  }
  if (!qrImageUri && lines.length === 0) {
    return WALLETS.includes(key) ? (
      <AppText muted>
        {fillText('Collect {amount}. No QR has been uploaded for this branch yet.', sum)}
      </AppText>
    ) : null;
  }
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
      {needsReference(key) ? (
        <AppText muted style={atoms.centered}>
          {fillText('Ask the customer to pay {amount}, then enter the confirmed reference below.', sum)}
        </AppText>
      ) : null}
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
