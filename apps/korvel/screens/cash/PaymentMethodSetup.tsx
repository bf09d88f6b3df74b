import { useRouter } from 'expo-router';
import { View } from 'react-native';
import { FormField } from '@/apps/korvel/components/forms/FormField';
import { QrPicture } from '@/apps/korvel/components/forms/QrPicture';
import { useForm } from '@/apps/korvel/components/forms/useForm';
import { UserFacingErrorCard } from '@/apps/korvel/components/shell/UserFacingErrorCard';
import type { PaymentMethodSetting } from '@/apps/korvel/offline/pos/paymentSettingRecords';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { isPractice } from '@/apps/korvel/offline/workspace/isPractice';
import { NO_CODES_IN_PRACTICE } from '@/apps/korvel/services/pos/payments/storedValue';
import { fillText } from '@/platform/values/filledText';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { KeyboardSafeFormModal } from '@/ui/forms/KeyboardSafeFormModal';
import { TextField } from '@/ui/forms/TextField';
import { KitButton } from '@/ui/kit/KitButton';
import { KitSwitch } from '@/ui/kit/KitSwitch';
import type { SetUpMethod } from './paymentMethodCatalogue';
import { StoredValueCodes } from './StoredValueCodes';

export interface PaymentMethodSetupProps {
  scope: BranchScope;
  method: SetUpMethod;
  setting: PaymentMethodSetting;
  onSave: (patch: Partial<PaymentMethodSetting>) => Promise<unknown>;
  onClose: () => void;
}

/** Sets what cashiers and customers see of one way to pay. */
export function PaymentMethodSetup({ scope, method, setting, onSave, onClose }: PaymentMethodSetupProps) {
  const { key, label, hint, kind, hasQr, isLocked = false } = method;
  const router = useRouter();
  const form = useForm({
    start: {
      enabled: setting.enabled && !isLocked,
      qrImageUri: setting.qrImageUri ?? '',
      accountName: setting.accountName ?? '',
      accountNumber: setting.accountNumber ?? '',
      qrReference: setting.qrReference ?? '',
      notes: setting.notes ?? '',
    },
    save: (_, changed) => onSave(changed),
    onSaved: onClose,
  });
  return (
    <KeyboardSafeFormModal
      visible
      title={fillText('{method} Setup', { method: label })}
      subtitle={hint}
      onClose={() => form.leave(onClose)}
      preferredHeight="content"
      footer={
        isLocked ? null : (
          <KitButton
            label="Save payment setup"
            onPress={form.submit}
            busy={form.isSaving}
            style={atoms.grow}
          />
        )
      }
    >
      <View style={atoms.gapLg}>
        <View style={atoms.lineMd}>
          <AppText style={atoms.grow}>{isLocked ? 'Coming soon' : 'Accept at checkout'}</AppText>
          <KitSwitch
            name="Accept at checkout"
            value={form.values.enabled}
            disabled={isLocked}
            onChange={(enabled) => form.change({ enabled })}
          />
        </View>
        {kind && !isLocked ? (
          <AppText muted variant="caption">
            Cashiers only see enabled methods.
          </AppText>
        ) : null}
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
        {kind === 'codes' && isPractice(scope.businessId) ? <AppText>{NO_CODES_IN_PRACTICE}</AppText> : null}
        {kind === 'codes' && !isPractice(scope.businessId) ? (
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
