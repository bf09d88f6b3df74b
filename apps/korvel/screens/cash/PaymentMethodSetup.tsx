import { useRouter } from 'expo-router';
import { Image, StyleSheet, Switch, View } from 'react-native';
import { FormField } from '@/apps/korvel/components/forms/FormField';
import { useForm } from '@/apps/korvel/components/forms/useForm';
import { UserFacingErrorCard } from '@/apps/korvel/components/shell/UserFacingErrorCard';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import type { PaymentMethodSetting } from '@/apps/korvel/services/pos/paymentSettingsService';
import { notify } from '@/platform/dialogs';
import { fillText } from '@/platform/filledText';
import { pickImage, transformImage } from '@/platform/images';
import { AppText } from '@/ui/AppText';
import { KeyboardSafeFormModal } from '@/ui/forms/KeyboardSafeFormModal';
import { TextField } from '@/ui/forms/TextField';
import { KitButton } from '@/ui/kit/KitButton';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { colors, radii, spacing } from '@/ui/tokens';
import { useAction } from '@/ui/useAction';
import type { SetUpMethod } from './paymentMethodCatalogue';
import { StoredValueCodes } from './StoredValueCodes';

/** Sharp enough for any phone's camera, and small enough to be kept with the settings. */
const QR_WIDTH = 480;

export interface PaymentMethodSetupProps {
  scope: BranchScope;
  method: SetUpMethod;
  setting: PaymentMethodSetting;
  onSave: (patch: Partial<PaymentMethodSetting>) => Promise<unknown>;
  onClose: () => void;
}

/** What cashiers and customers see of one way to pay. */
export function PaymentMethodSetup({ scope, method, setting, onSave, onClose }: PaymentMethodSetupProps) {
  const { key, label, hint, kind, hasQr, isLocked = false } = method;
  const router = useRouter();
  const say = useVisibleText();
  const form = useForm({
    start: {
      enabled: setting.enabled && !isLocked,
      qrImageUri: setting.qrImageUri ?? '',
      accountName: setting.accountName ?? '',
      accountNumber: setting.accountNumber ?? '',
      qrReference: setting.qrReference ?? '',
      notes: setting.notes ?? '',
    },
    save: ({ enabled, ...account }) => onSave({ enabled, ...(kind === 'account' && account) }),
    onSaved: onClose,
  });
  return (
    <KeyboardSafeFormModal
      visible
      title={fillText('{method} Setup', { method: label })}
      subtitle={hint}
      onClose={() => form.leave(onClose)}
      preferredHeight={kind ? 680 : 320}
      footer={
        isLocked ? null : (
          <KitButton
            label="Save payment setup"
            onPress={form.submit}
            busy={form.isSaving}
            style={styles.grow}
          />
        )
      }
    >
      <View style={styles.fields}>
        <View style={styles.row}>
          <AppText style={styles.grow}>{isLocked ? 'Coming soon' : 'Accept at checkout'}</AppText>
          <Switch
            aria-label={say('Accept at checkout')}
            value={form.values.enabled}
            disabled={isLocked}
            onValueChange={(enabled) => form.change({ enabled })}
            trackColor={{ false: '#D7E4DF', true: '#A7E8BE' }}
            thumbColor={form.values.enabled ? '#16A34A' : '#F8FAFC'}
          />
        </View>
        {hasQr ? (
          <FormField form={form} name="qrImageUri">
            {({ value, onChange }) => <QrPicture uri={value} onChange={onChange} />}
          </FormField>
        ) : null}
        {kind === 'account' ? (
          <>
            <TextField
              label={key === 'bank_transfer' ? 'Bank / account name' : 'Account name'}
              {...form.text('accountName')}
            />
            <TextField label="Account number / mobile number" {...form.text('accountNumber')} />
            <TextField label="QR/reference label" {...form.text('qrReference')} />
            <TextField label="Instructions shown to cashier/customer" multiline {...form.longText('notes')} />
          </>
        ) : null}
        {kind === 'codes' ? (
          <StoredValueCodes
            scope={scope}
            type={key === 'gift_card' ? 'gift_card' : 'store_credit'}
            label={label}
          />
        ) : null}
        {key === 'utang' ? (
          <KitButton
            label="Open Credit / Utang Accounts"
            tone="secondary"
            onPress={() =>
              form.leave(() => {
                onClose();
                router.push('/korvel/credit');
              })
            }
          />
        ) : null}
        {form.failure ? <UserFacingErrorCard {...form.failure} onDismiss={form.dismissFailure} /> : null}
      </View>
    </KeyboardSafeFormModal>
  );
}

function QrPicture({ uri, onChange }: { uri: string; onChange: (uri: string) => void }) {
  const { action, act } = useAction<'pick'>();
  const say = useVisibleText();
  const pick = () =>
    act('pick', async () => {
      try {
        const picked = await pickImage();
        if (picked.status !== 'picked') return;
        const { uri: source, width } = picked.image;
        // The picture itself: the tills show what the owner's phone has picked.
        const kept = await transformImage(source, {
          resize: { width: Math.min(width || QR_WIDTH, QR_WIDTH) },
          format: 'png',
          embed: true,
        });
        onChange(kept.uri);
      } catch {
        await notify('Upload failed', 'The picture could not be opened. Please try another one.');
      }
    });
  return (
    <View style={styles.qr}>
      {uri ? (
        <Image source={{ uri }} aria-label={say('QR code to pay')} resizeMode="contain" style={styles.code} />
      ) : null}
      <View style={styles.row}>
        <KitButton
          label={uri ? 'Replace the QR code' : 'Upload QR code image'}
          tone="secondary"
          compact
          busy={action !== null}
          onPress={pick}
        />
        {uri ? <KitButton label="Remove" tone="quiet" compact onPress={() => onChange('')} /> : null}
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  grow: { flex: 1 },
  fields: { gap: spacing.lg },
  row: { flexDirection: 'row', alignItems: 'center', gap: spacing.md },
  qr: {
    alignItems: 'center',
    gap: spacing.md,
    padding: spacing.lg,
    borderRadius: radii.lg,
    borderWidth: 1,
    borderStyle: 'dashed',
    borderColor: colors.borderStrong,
  },
  code: { width: 200, height: 200 },
});
