import { View } from 'react-native';
import { FormField } from '@/apps/korvel/components/forms/FormField';
import { useForm } from '@/apps/korvel/components/forms/useForm';
import { UserFacingErrorCard } from '@/apps/korvel/components/shell/UserFacingErrorCard';
import {
  loyaltyPublicService,
  type PublicProgramCard,
} from '@/apps/korvel/services/customers/loyaltyPublicService';
import { KeyboardSafeFormModal } from '@/ui/forms/KeyboardSafeFormModal';
import { KitButton } from '@/ui/kit/KitButton';
import { faultOfTerms, firstTerms, MembershipTerms } from './MembershipTerms';

export interface ChoosePlanProps {
  publicToken: string;
  card: PublicProgramCard;
  onSent: () => void;
  onClose: () => void;
}

/** A member asks for another term. It begins once the shop has seen the money. */
export function ChoosePlan({
  publicToken,
  card: { id, name, configuration },
  onSent,
  onClose,
}: ChoosePlanProps) {
  const form = useForm({
    start: { terms: firstTerms(configuration) },
    check: ({ terms }) => ({ terms: faultOfTerms(terms) }),
    save: ({ terms: { planId, paidBy, reference } }) =>
      loyaltyPublicService.requestMembershipPlan(publicToken, id, planId, {
        membershipPaymentMethod: paidBy,
        membershipPaymentReference: reference,
      }),
    onSaved: onSent,
    failedTitle: 'The plan was not sent',
  });
  return (
    <KeyboardSafeFormModal
      visible
      title={name}
      onClose={() => form.leave(onClose)}
      maxWidth={460}
      footer={
        <KitButton label="Send to the shop" onPress={form.submit} busy={form.isSaving} style={{ flex: 1 }} />
      }
    >
      <View>
        <FormField form={form} name="terms">
          {({ value, onChange }) => (
            <MembershipTerms configuration={configuration} values={value} onChange={onChange} />
          )}
        </FormField>
        {form.failure ? <UserFacingErrorCard {...form.failure} onDismiss={form.dismissFailure} /> : null}
      </View>
    </KeyboardSafeFormModal>
  );
}
