/** @jsxImportSource preact */
import '@/apps/public/card/card.css';
import type { ComponentChildren } from 'preact';
import { useCallback, useState } from 'preact/hooks';
import { writtenOf } from '@/apps/korvel/services/customers/cardWords';
import {
  lookUpPortal,
  type PublicRegistrationPortal,
  register,
  requestMembershipPlan,
} from '@/apps/public/card/customerCard';
import { findCards, type KeptCard, keepCard, passFor } from '@/apps/public/card/keptCards';
import { firstTerms, MembershipPlans } from '@/apps/public/card/MembershipPlans';
import { Closed } from '@/apps/public/kit/Closed';
import { NoAnswer } from '@/apps/public/kit/cloud';
import { Button, Field, Notice, useWork } from '@/apps/public/kit/controls';
import { Head, isToken, Nothing, Opening, open, parameter, useLoaded } from '@/apps/public/kit/Page';
import { say } from '@/apps/public/kit/say';
import { tradeOf } from '@/apps/public/kit/trades';

const token = parameter('portal');
const cardAddress = (pass: string) => `/korvel/loyalty-check?pass=${pass}`;

const KINDS = {
  points: {
    glyph: '⭐',
    label: 'Loyalty Points',
    note: 'Earn points from purchases and redeem available rewards.',
  },
  membership: {
    glyph: '💳',
    label: 'Membership',
    note: 'Request a recurring membership. Benefits begin after payment confirmation.',
  },
  punch: {
    glyph: '🎟\ufe0f',
    label: 'Punch Card',
    note: 'Build progress from eligible visits, purchases, items, or services.',
  },
};

function RewardsRegisterPage() {
  const load = useCallback(async () => {
    if (!isToken(token)) return null;
    const [portal, cards] = await Promise.all([lookUpPortal(token), findCards(token).catch(() => [])]);
    return portal && { portal, cards };
  }, []);
  const { value, retry } = useLoaded(load);
  if (value === undefined) return <Opening text={say('Opening secure registration…')} />;
  const { portal, cards = [] } = value ?? {};
  if (portal && 'isClosed' in portal) {
    return (
      <Closed branch={portal}>
        <OwnCards cards={cards} />
      </Closed>
    );
  }
  // The poster may hang longer than the cards are given.
  if (portal?.programs.length) return <Register portal={portal} cards={cards} />;
  return (
    <Nothing
      title={say('Registration link unavailable')}
      text={say('Ask the business for a fresh customer registration QR.')}
      onRetry={retry}
    />
  );
}

interface OwnCardsProps {
  cards: readonly KeptCard[];
  children?: ComponentChildren;
}

/** Lists the cards that this phone has: whoever scans the poster once more wants to see their points. */
const OwnCards = ({ cards, children }: OwnCardsProps) =>
  cards.length > 0 ? (
    <section class="card">
      <h2>{say('You have a card here')}</h2>
      {cards.map(({ pass, name }) => (
        <div key={pass} class="row">
          <b class="grow">{name}</b>
          <a class="button main" href={cardAddress(pass)}>
            {say('Open it')}
          </a>
        </div>
      ))}
      {children}
    </section>
  ) : null;

function Register({ portal, cards }: { portal: PublicRegistrationPortal; cards: readonly KeptCard[] }) {
  const [isJoining, setJoining] = useState(cards.length === 0);
  const { programs } = portal;
  const [chosen, setChosen] = useState<readonly string[]>(
    programs.length === 1 ? programs.map(({ id }) => id) : [],
  );
  const [who, setWho] = useState({ name: '', email: '', phone: '' });
  const [terms, setTerms] = useState(() =>
    firstTerms(programs.find(({ kind }) => kind === 'membership')?.configuration),
  );
  const [status, setStatus] = useState({ text: '', bad: false });
  const { working, work } = useWork();
  const membership = programs.find(({ id, kind }) => kind === 'membership' && chosen.includes(id));
  const plans = membership?.configuration.plans ?? [];
  const plan = plans.find(({ id }) => id === terms.planId);

  const faultNow = () => {
    if (!who.name.trim()) return say('Enter your name.');
    if (!who.email.trim() && !who.phone.trim())
      return say('Enter an email or mobile number so the business can confirm your card.');
    if (chosen.length === 0) return say('Choose at least one card.');
    if (!membership) return '';
    if (!terms.method) return say('Choose how you will pay for the membership.');
    if (plans.length > 0 && !plan) return say('Choose the membership plan you want to avail.');
    if (terms.method === 'qr_payment' && !terms.reference.trim())
      return say('Enter the QR payment reference so the owner can confirm it.');
    return '';
  };
  const submit = () =>
    work('register', async () => {
      const fault = faultNow();
      setStatus({ text: fault, bad: true });
      if (fault) return;
      const name = who.name.trim();
      const pass = passFor(token, name);
      keepCard(token, { pass, name });
      try {
        const card = await register(token, { pass, ...who, programIds: chosen, payment: terms }).catch(
          async (error) => {
            const found = error instanceof NoAnswer ? await findCards(token).catch(() => []) : [];
            if (found.some((known) => known.pass === pass)) return pass;
            throw error;
          },
        );
        keepCard(token, { pass: card, name, isThere: true });
        setStatus({ text: say('Registration saved. Opening your customer card…'), bad: false });
        // The card is there by now: it asks for the plan where this one gets lost.
        if (membership && plan)
          await requestMembershipPlan(card, membership.id, plan, terms).catch(() => undefined);
        location.replace(`${cardAddress(card)}&welcome=1`);
        // The button stays busy until the card is there.
        await new Promise(() => {});
      } catch (error) {
        setStatus({
          text: say((error as Error).message || 'Registration was not completed. Please try again.'),
          bad: true,
        });
      }
    });
  const field = (name: keyof typeof who) => ({
    value: who[name],
    onChange: (value: string) => setWho({ ...who, [name]: value }),
  });

  return (
    <>
      <Head shop={portal} title={portal.businessName}>
        <p>{say('{TRADE} CUSTOMER CARDS', { TRADE: tradeOf(portal.businessVertical).name.toUpperCase() })}</p>
      </Head>
      <main>
        <OwnCards cards={cards}>
          {isJoining ? null : <Button label={say('Somebody else joins')} onPress={() => setJoining(true)} />}
        </OwnCards>
        {isJoining ? (
          <>
            <p>
              {say(
                'Choose the loyalty or membership cards you want. They remain separate and can be used together.',
              )}
            </p>
            <section class="card">
              <h2>{say('Choose your card')}</h2>
              {programs.map((program) => {
                const { id, kind, name } = program;
                const isChosen = chosen.includes(id);
                const { promises, terms: written } = writtenOf(program, 0, say);
                return (
                  <label key={id} class={`choice${isChosen ? ' on' : ''}`}>
                    <span class="tile" aria-hidden>
                      {KINDS[kind].glyph}
                    </span>
                    <span class="grow">
                      <b>{name || say(KINDS[kind].label)}</b>
                      <span class="muted said">{say(KINDS[kind].note)}</span>
                      {promises.length > 0 ? <span class="said">{`✓ ${promises.join(' · ')}`}</span> : null}
                      {isChosen && written.length > 0 ? (
                        <span class="muted said">{written.join(' ')}</span>
                      ) : null}
                    </span>
                    <input
                      type="checkbox"
                      checked={isChosen}
                      onChange={() =>
                        setChosen(isChosen ? chosen.filter((other) => other !== id) : [...chosen, id])
                      }
                    />
                  </label>
                );
              })}
            </section>
            {membership ? (
              <section class="card">
                <h2>{say('Membership payment')}</h2>
                <MembershipPlans
                  isJoining
                  configuration={membership.configuration}
                  terms={terms}
                  onChange={setTerms}
                />
              </section>
            ) : null}
            <section class="card">
              <h2>{say('Your details')}</h2>
              <Field label={say('Full name *')} autocomplete="name" {...field('name')} />
              <Field label={say('Mobile number')} type="tel" autocomplete="tel" {...field('phone')} />
              <Field
                label={say('Email')}
                type="email"
                autocapitalize="off"
                autocomplete="email"
                {...field('email')}
              />
              <p class="muted">
                {say(
                  'Only this business can access your contact details. Your public card never shows your phone, email, or purchase history.',
                )}
              </p>
              <Notice {...status} />
              <Button
                main
                label={say('Register for Selected Cards')}
                busyLabel={say('Registering…')}
                busy={working === 'register'}
                onPress={submit}
              />
              <p class="muted">
                {say('Had a card here before? Ask for it at the counter: your points are on it.')}
              </p>
            </section>
          </>
        ) : null}
        <p class="muted center">Powered by Zandoro Morvane</p>
      </main>
    </>
  );
}

open(RewardsRegisterPage);
