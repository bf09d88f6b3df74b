import { StyleSheet, View } from 'react-native';
import { UserFacingErrorCard } from '@/apps/korvel/components/shell/UserFacingErrorCard';
import { KeyboardSafeFormModal, type KeyboardSafeFormModalProps } from '@/ui/forms/KeyboardSafeFormModal';
import { KitButton } from '@/ui/kit/KitButton';
import { spacing } from '@/ui/tokens';
import type { Form } from './useForm';

export interface FormDialogProps
  extends Omit<KeyboardSafeFormModalProps, 'visible' | 'footer' | 'preferredHeight'> {
  form: Pick<Form<object>, 'submit' | 'isSaving' | 'failure' | 'dismissFailure' | 'leave'>;
  saveLabel: string;
  /** What the form does can't be taken back. */
  isDestructive?: boolean;
  /** Most people press something else in it. */
  isRarelySaved?: boolean;
}

/** A form that lies over its screen: what went wrong stands above its fields, in sight however long it is, and one button saves it. */
export function FormDialog({
  form,
  saveLabel,
  isDestructive = false,
  isRarelySaved = false,
  onClose,
  children,
  ...frame
}: FormDialogProps) {
  return (
    <KeyboardSafeFormModal
      visible
      maxWidth={460}
      {...frame}
      preferredHeight="content"
      onClose={() => form.leave(onClose)}
      pinnedHeader={
        form.failure ? (
          <UserFacingErrorCard {...form.failure} onDismiss={form.dismissFailure} />
        ) : (
          frame.pinnedHeader
        )
      }
      footer={
        <KitButton
          tone={isDestructive ? 'danger' : isRarelySaved ? 'secondary' : 'primary'}
          label={saveLabel}
          onPress={form.submit}
          busy={form.isSaving}
          style={styles.grow}
        />
      }
    >
      <View style={styles.fields}>{children}</View>
    </KeyboardSafeFormModal>
  );
}

const styles = StyleSheet.create({ fields: { gap: spacing.md }, grow: { flex: 1 } });
