/*
 * Sends a member's request for another term to the shop. The terms component supplies the starting
 * choice, the check and the fields, and this form only wraps them and submits the result.
 */
import { FormDialog } from '@/apps/korvel/components/forms/FormDialog';
import { FormField } from '@/apps/korvel/components/forms/FormField';
import { useForm } from '@/apps/korvel/components/forms/useForm';
import {
  loyaltyPublicService,
  type PublicProgramCard,
} from '@/apps/korvel/services/customers/loyaltyPublicService';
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
  // Plan, way of paying and reference live in one form value, so they change together and share
  // one fault.
  const form = useForm({
    start: { terms: firstTerms(configuration) },
    check: ({ terms }) => ({ terms: faultOfTerms(terms) }),
    // The card's id names the programme and planId the term within it; the payment details travel
    // beside them.
    save: ({ terms: { planId, paidBy, reference } }) =>
      loyaltyPublicService.requestMembershipPlan(publicToken, id, planId, {
        membershipPaymentMethod: paidBy,
        membershipPaymentReference: reference,
      }),
    onSaved: onSent,
    failedTitle: 'The plan was not sent',
  });
  return (
    <FormDialog form={form} title={name} onClose={onClose} saveLabel="Send to the shop">
      <FormField form={form} name="terms">
        {({ value, onChange }) => (
          <MembershipTerms configuration={configuration} values={value} onChange={onChange} />
        )}
      </FormField>
    </FormDialog>
  );
}
