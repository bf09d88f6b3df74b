/** @jsxImportSource preact */
import { useEffect, useRef, useState } from 'preact/hooks';
import type { RewardCatalogItem } from '@/apps/korvel/offline/customers/loyaltyRecords';
import {
  CATALOGUES,
  CLAIM_HINT,
  CLAIM_STATES,
  costOf,
  NO_CLAIMS,
  REWARD_GLYPHS,
  standOf,
  stayText,
  UNITS,
  writtenOf,
} from '@/apps/korvel/services/customers/cardWords';
import { canClaimCustomerProgramReward } from '@/apps/korvel/services/customers/valuePrograms';
import { NoAnswer } from '@/apps/public/kit/cloud';
import { Button, Notice, useWork } from '@/apps/public/kit/controls';
import { say } from '@/apps/public/kit/say';
import { type Claim, type ProgramCard, type PublicCustomerCard, requestMembershipPlan } from './customerCard';
import { firstTerms, MembershipPlans } from './MembershipPlans';

interface CardPanelProps {
  token: string;
  card: ProgramCard;
  /**
   * Id of the reward whose claim is under way. While it is set, the buttons of all rewards are
   * disabled, and the one with this id shows as busy.
   */
  claiming?: string;
  onClaim: (item: RewardCatalogItem) => void;
  onOpen: (claim: Claim) => void;
  /** Reads the card once more. */
  again: () => Promise<PublicCustomerCard | null>;
  /** Tells the page, which loads the card again. */
  onAsked: (message: string, isDone: boolean) => Promise<unknown>;
}

/** Shows what one of the customer's cards gives, and what was claimed with it. */
export function CardPanel({ token, card, claiming, onClaim, onOpen, again, onAsked }: CardPanelProps) {
  const { kind, configuration, claims } = card;
  // The number in the heading, the hint and the rows all come from this filtered list, so a reward
  // that is switched off disappears from all three at once.
  const items = (configuration.catalog ?? []).filter(({ active }) => active);
  // The card's fields under the names that standOf and canClaimCustomerProgramReward read. Both
  // get the same object, so the line in the heading and the buttons judge the same standing.
  const rules = {
    kind,
    status: card.status,
    currentValue: card.current_value,
    membershipDurationValue: card.membership_duration_value ?? undefined,
    membershipDurationUnit: card.membership_duration_unit ?? undefined,
    joinedAt: card.joined_at,
    expiresAt: card.expires_at,
    targetCount: configuration.targetCount,
  };
  const { promises, terms } = writtenOf(card, card.current_value, say);
  return (
    <section class="card">
      <div class="row">
        <div class="grow">
          <h2>{say(CATALOGUES[kind])}</h2>
          <p class="muted">{standOf(rules, say)}</p>
        </div>
        <b aria-hidden>{items.length}</b>
      </div>
      {promises.map((line) => (
        <p key={line}>{`✓ ${line}`}</p>
      ))}
      {kind === 'membership' && configuration.plans?.length ? (
        <PlanChooser token={token} card={card} again={again} onAsked={onAsked} />
      ) : null}
      {items.length > 0 ? <ClaimHint /> : null}
      {items.map((item) => {
        const { id, name, description, icon, requirement, membershipDurationRequirement: stay } = item;
        // Decides the label as well as the button: a reward out of reach stays in the list, with
        // its cost, but reads "Locked" and cannot be pressed.
        const mayClaim = canClaimCustomerProgramReward(rules, requirement, stay);
        return (
          <div key={id} class="row">
            <span class="tile" aria-hidden>
              {REWARD_GLYPHS[icon] ?? '★'}
            </span>
            <div class="grow">
              <b class="two">{name}</b>
              {description ? <p class="muted two">{description}</p> : null}
              <p class="muted">{costOf(kind, item, say)}</p>
              {stay ? <p class="muted">{stayText(stay, say)}</p> : null}
            </div>
            <Button
              label={mayClaim ? say('Claim') : say('Locked')}
              about={name}
              busy={claiming === id}
              disabled={!mayClaim || Boolean(claiming)}
              onPress={() => onClaim(item)}
            />
          </div>
        );
      })}
      {claims.length === 0 ? <p class="muted">{say(NO_CLAIMS[kind])}</p> : null}
      {claims.map((claim) => (
        <ClaimRow
          key={claim.id}
          claim={claim}
          state={say(CLAIM_STATES[claim.status] ?? 'CANCELLED')}
          label={say('View QR')}
          onOpen={onOpen}
        />
      ))}
      {terms.map((line) => (
        <p key={line} class="muted">
          {line}
        </p>
      ))}
    </section>
  );
}

/** Claimed at home, a reward is over before its owner has come to the shop. */
export const ClaimHint = () => <p class="muted">{say(CLAIM_HINT)}</p>;

interface ClaimRowProps {
  claim: Claim;
  state: string;
  label: string;
  onOpen: (claim: Claim) => void;
}

/**
 * Only a pending claim can be opened. One with another status keeps its name, code and state in
 * the list, with the button disabled. State and label come in already translated, since the row
 * does not call say itself.
 */
export const ClaimRow = ({ claim, state, label, onOpen }: ClaimRowProps) => (
  <div class="row">
    <div class="grow">
      <b>{claim.reward_name}</b>
      <p class="muted">{claim.claim_code}</p>
      <p class={claim.status === 'pending' ? 'good' : 'muted'}>{state}</p>
    </div>
    <Button
      label={label}
      about={claim.reward_name}
      disabled={claim.status !== 'pending'}
      onPress={() => onOpen(claim)}
    />
  </div>
);

type PlanChooserProps = Pick<CardPanelProps, 'token' | 'card' | 'again' | 'onAsked'>;

/** A member asks for a plan. It begins once the shop has seen the money. */
function PlanChooser({ token, card, again, onAsked }: PlanChooserProps) {
  // The function runs on the first render only. A card that is loaded again later does not
  // overwrite what the member has chosen or typed meanwhile.
  const [terms, setTerms] = useState(() => firstTerms(card.configuration));
  const { working, work } = useWork();
  const { configuration, membership_plan_label: plan, requested_membership_plan_label: asked } = card;
  // Holds the unit, not a number: with a value and a unit both present, && gives the second, which
  // then picks the word from UNITS. A value of null or 0 makes it falsy, and the text below leaves
  // the length out.
  const length = card.membership_duration_value && card.membership_duration_unit;
  // Checks plan, method and reference in that order and reports the first that is missing through
  // onAsked with false. Nothing is sent until all of them hold. The result goes to the page in the
  // same way, which is why this component keeps no message of its own.
  const send = () =>
    work('plan', async () => {
      // Looked up at each press, so an id that is empty or no longer among the plans ends in the
      // message below instead of a request.
      const chosen = configuration.plans?.find(({ id }) => id === terms.planId);
      if (!chosen) return onAsked(say('Choose a membership plan.'), false);
      if (!terms.method) return onAsked(say('Choose how you will pay.'), false);
      // Spaces alone count as no reference. Cash at the counter needs none.
      if (terms.method === 'qr_payment' && !terms.reference.trim())
        return onAsked(say('Enter the QR payment reference.'), false);
      try {
        await requestMembershipPlan(token, card.id, chosen, terms);
      } catch (error) {
        // Without an answer the request may have arrived all the same, so the card is read again
        // to find out. Any other error is a refusal and needs no second look.
        const now = error instanceof NoAnswer ? await again() : null;
        const latest = now?.programs.find(({ id }) => id === card.id);
        // Counts as sent only if the fresh card names the chosen plan as the requested one. After
        // a refusal, or when the card could not be read, latest is undefined, which differs from
        // every label, so the error is shown.
        if (latest?.requested_membership_plan_label !== chosen.label)
          return onAsked(say((error as Error).message || 'The membership plan was not submitted.'), false);
      }
      // A reference belongs to one payment. Plan and method stay as chosen.
      setTerms({ ...terms, reference: '' });
      return onAsked(
        say('{plan} plan submitted. The branch will confirm your payment and expiry.', {
          plan: chosen.label,
        }),
        true,
      );
    });
  // Nobody joins a membership without choosing one: what they chose got lost on its way.
  const isLost = card.status === 'pending_payment' && !plan && !asked;
  const details = useRef<HTMLDetailsElement>(null);
  // Depends on isLost alone, so the page scrolls here on the first render or when the plan turns
  // out to be lost, and not each time the member types.
  useEffect(() => {
    if (isLost) details.current?.scrollIntoView({ block: 'center' });
  }, [isLost]);
  return (
    <details ref={details} open={isLost}>
      <summary>{say('Choose or renew your membership')}</summary>
      <div class="column">
        {isLost ? <Notice bad text={say('Your plan was not sent. Choose it here.')} /> : null}
        {plan ? (
          <p>
            {say('Current: {plan}', { plan })}
            {length ? ` · ${card.membership_duration_value} ${say(UNITS[length])}` : ''}
          </p>
        ) : null}
        {asked ? <p class="soon">{say('Pending confirmation: {plan}', { plan: asked })}</p> : null}
        <MembershipPlans configuration={configuration} terms={terms} onChange={setTerms} />
        <Button
          main
          label={say('Submit membership plan')}
          busyLabel={say('Submitting…')}
          busy={working === 'plan'}
          onPress={send}
        />
      </div>
    </details>
  );
}
