import { type ComponentProps, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useCan } from '@/apps/korvel/components/session/useCan';
import { OwnerPinForm } from '@/apps/korvel/components/settings/OwnerPinForm';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { hasVoidPin } from '@/apps/korvel/services/settings/voidPinService';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { TextField } from '@/ui/forms/TextField';
import { KitButton } from '@/ui/kit/KitButton';
import { spacing } from '@/ui/tokens';

export interface OwnerPinFieldProps extends ComponentProps<typeof TextField> {
  branch: BranchScope;
}

/**
 * Asks for the owner's PIN in a form that needs it. Where there is none yet, whoever may set it does so here.
 */
export function OwnerPinField({ branch, ...field }: OwnerPinFieldProps) {
  const maySet = useCan('settings.manage');
  const [isSetting, setSetting] = useState(false);
  const found = useLoaded({ of: branch, load: () => hasVoidPin(branch) });
  if (found.value !== false) {
    return (
      <TextField
        label="Manager/owner PIN"
        inputMode="numeric"
        secureTextEntry
        autoComplete="off"
        maxLength={6}
        {...field}
      />
    );
  }
  return (
    <View style={styles.part}>
      <AppText muted={!field.error} style={field.error ? atoms.danger : undefined}>
        {maySet
          ? 'This branch has no manager/owner PIN yet. It is needed here.'
          : 'This branch has no manager/owner PIN yet. Ask the owner to set one.'}
      </AppText>
      {maySet ? (
        <KitButton compact tone="secondary" label="Set the PIN" onPress={() => setSetting(true)} />
      ) : null}
      {isSetting ? (
        <OwnerPinForm
          onClose={() => setSetting(false)}
          onSaved={() => {
            setSetting(false);
            found.again();
          }}
        />
      ) : null}
    </View>
  );
}

const styles = StyleSheet.create({
  part: { gap: spacing.sm, alignItems: 'flex-start' },
});
