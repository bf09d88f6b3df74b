/** @jsxImportSource preact */
import type { ProgramConfiguration } from '@/apps/korvel/offline/customers/loyaltyRecords';
import { Choices, Field } from '@/apps/public/kit/controls';
import { say } from '@/apps/public/kit/say';
import { ownPicture } from '@/platform/cloud/ownPicture';
import { formatPeso } from '@/platform/values/money';

/**
 * An empty string means not chosen or not entered yet. PlanChooser tests for exactly that before
 * it sends.
 */
export interface Terms {
  planId: string;
  method: string;
  reference: string;
}

/**
 * A missing list and an empty one both mean cash at the counter, so there is at least one way to
 * pay.
 */
const methodsOf = ({ paymentMethods }: ProgramConfiguration) =>
  paymentMethods?.length ? paymentMethods : (['counter_cash'] as const);

/** What is chosen before anybody has chosen: where there is but one plan, or one way to pay, that one. */
export function firstTerms(configuration: ProgramConfiguration = {}): Terms {
  const { plans = [] } = configuration;
  // Gives undefined for an empty list as well as for one with several entries, so nothing is
  // chosen where there is a real choice.
  const only = <T,>(all: readonly T[]): T | undefined => (all.length === 1 ? all[0] : undefined);
  // Two plans and no list of payment methods give an empty planId and counter_cash.
  return { planId: only(plans)?.id ?? '', method: only(methodsOf(configuration)) ?? '', reference: '' };
}

/**
 * The same ways to pay, worded for somebody without a card and for a member. Both need an entry
 * for each payment method, since the key picks the label.
 */
const WAYS = {
  joining: { counter_cash: 'Pay cash at counter', qr_payment: 'Pay using store QR' },
  renewing: { counter_cash: 'Pay at counter', qr_payment: 'Pay by store QR' },
};

const monthsText = (count: number) => (count === 1 ? say('1 month') : say('{count} months', { count }));

interface MembershipPlansProps {
  configuration: ProgramConfiguration;
  terms: Terms;
  /** Somebody who has no card yet. */
  isJoining?: boolean;
  /**
   * Receives a complete new Terms with the untouched fields carried over. The parent has to store
   * it and pass it back, because nothing is kept here.
   */
  onChange: (terms: Terms) => void;
}

/** Which plan somebody takes, and how they pay for it. */
export function MembershipPlans({ configuration, terms, isJoining = false, onChange }: MembershipPlansProps) {
  // Without plans the single fee is shown instead of a choice, as 0 if none is set. Amounts lose a
  // ".00" but keep other centavos.
  const { plans = [], feeAmount = 0, paymentInstructions, paymentQrImageUrl } = configuration;
  // When this gives no picture, the QR choice stays open but a text points to the counter.
  const qr = ownPicture(paymentQrImageUrl);
  return (
    <>
      {plans.length > 0 ? (
        <Choices
          title={say('Choose the plan you want to avail:')}
          options={plans.map(({ id, label, price, durationMonths }) => ({
            key: id,
            label: `${label} · ${formatPeso(price).replace('.00', '')} · ${monthsText(durationMonths)}`,
          }))}
          chosen={terms.planId}
          onChoose={(planId) => onChange({ ...terms, planId })}
        />
      ) : (
        <p>
          {say('Fee: {fee} · Your membership activates only after the owner confirms it.', {
            fee: formatPeso(feeAmount).replace('.00', ''),
          })}
        </p>
      )}
      <Choices
        title={say('Paid by')}
        options={methodsOf(configuration).map((key) => ({
          key,
          label: say(WAYS[isJoining ? 'joining' : 'renewing'][key]),
        }))}
        chosen={terms.method}
        onChoose={(method) => onChange({ ...terms, method })}
      />
      {terms.method === 'qr_payment' ? (
        <>
          {qr ? (
            <img class="proof" src={qr} alt={say('QR code to pay')} />
          ) : (
            <p class="muted">
              {isJoining
                ? say('The store has not uploaded a payment QR yet. Choose cash at counter or ask the owner.')
                : say('The branch has not uploaded its payment QR. Choose pay at counter.')}
            </p>
          )}
          <Field
            label={isJoining ? say('Payment reference / proof number *') : say('Payment reference code')}
            value={terms.reference}
            onChange={(reference) => onChange({ ...terms, reference })}
          />
        </>
      ) : null}
      {paymentInstructions ? <p class="muted">{paymentInstructions}</p> : null}
    </>
  );
}
