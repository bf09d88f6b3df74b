/** @jsxImportSource preact */
import '@/apps/public/card/card.css';
import { useCallback, useEffect, useRef, useState } from 'preact/hooks';
import { passNumberOf } from '@/apps/korvel/offline/customers/cardNumber';
import { CLAIM_USE, claimQrValue, reservedText } from '@/apps/korvel/services/customers/cardWords';
import { CardPanel, ClaimHint, ClaimRow } from '@/apps/public/card/CardPanel';
import {
  type Claim,
  claimProgramReward,
  claimReward,
  leftToPay,
  lookUpCard,
  type ProgramCard,
  type PublicCustomerCard,
  type Reward,
} from '@/apps/public/card/customerCard';
import { GoldCard, sidesOf } from '@/apps/public/card/GoldCard';
import { PayUtang } from '@/apps/public/card/PayUtang';
import { saveCard } from '@/apps/public/card/saveCard';
import { NoAnswer } from '@/apps/public/kit/cloud';
import { Button, Notice, Qr, Sheet, useWork } from '@/apps/public/kit/controls';
import { writeCookie } from '@/apps/public/kit/memory';
import { Head, isToken, Nothing, Opening, open, parameter, useLoaded } from '@/apps/public/kit/Page';
import { say } from '@/apps/public/kit/say';
import { tradeOf } from '@/apps/public/kit/trades';
import { dayText, philippineBusinessDate } from '@/platform/values/businessDate';
import { formatPeso } from '@/platform/values/money';
import { wholeTimeText } from '@/platform/values/timeTexts';

const token = parameter('pass');
const link = `${location.origin}/korvel/loyalty-check?pass=${encodeURIComponent(token)}`;
const number = token ? `ZDR-${passNumberOf(token).replace(/(.{4})(?=.)/g, '$1-')}` : 'ZDR-PASS-INVALID';

function LoyaltyCheckPage() {
  const load = useCallback(async () => (isToken(token) ? lookUpCard(token) : null), []);
  const { value: card, again, retry } = useLoaded(load);
  useEffect(() => {
    if (!card) return;
    // The app, opened from a home screen, leads back here.
    writeCookie('korvel_loyalty_pass', token);
  }, [card]);
  if (card === undefined) return <Opening text={say('Opening your card…')} />;
  if (card) return <Card card={card} again={again} />;
  return (
    <Nothing
      title={say('This card could not be opened.')}
      text={say(
        'Check your connection. If it still does not open, ask at the counter for your link: it may have changed.',
      )}
      onRetry={retry}
    />
  );
}

interface CardProps {
  card: PublicCustomerCard;
  again: () => Promise<PublicCustomerCard | null>;
}

function Card({ card, again }: CardProps) {
  const [message, setMessage] = useState('');
  const [failure, setFailure] = useState<{ title: string; text: string }>();
  const [claim, setClaim] = useState<{ claim: Claim; program?: string }>();
  const [sheet, setSheet] = useState<'install' | 'pay'>();
  const { working, work } = useWork();
  const drawing = useRef<SVGSVGElement>(null);
  const status = useRef<HTMLDivElement>(null);
  // Somebody who has pressed something further down would not see what came of it.
  useEffect(() => {
    if (message) status.current?.scrollIntoView({ block: 'center', behavior: 'smooth' });
  }, [message]);
  const programs = sidesOf(card.programs).all;
  const first =
    parameter('welcome') === '1'
      ? say('Your card is ready. Save a copy, then add it to your Home Screen.')
      : say('Rewards are reserved when claimed and deducted after one verified staff scan.');

  const take = (
    { id, name }: { id: string; name: string },
    ask: () => Promise<Claim>,
    program: ProgramCard | undefined,
    told: string,
  ) =>
    work(id, async () => {
      const made = await ask().catch((error: Error) => error);
      const now = await again();
      // The answer may have got lost, and the reward is put aside all the same.
      const known = program ? now?.programs.find((each) => each.id === program.id) : now;
      const claimed =
        made instanceof NoAnswer
          ? known?.claims.find(({ reward_name, status }) => reward_name === name && status === 'pending')
          : made;
      if (claimed && !(claimed instanceof Error)) {
        setClaim({ claim: claimed, program: program?.name });
        setMessage(told);
        return;
      }
      setFailure({
        title: say('Reward not claimed'),
        text: say((made as Error).message || 'Refresh the pass and try again.'),
      });
    });
  const save = () =>
    work('save', async () => {
      try {
        if (drawing.current) await saveCard(drawing.current, number);
        setMessage(
          say(
            'Card copy ready. Add the live pass to your Home Screen so points, stamps, and membership status stay updated.',
          ),
        );
      } catch (error) {
        setFailure({
          title: say('Card not saved'),
          text: say((error as Error).message || 'Please try again.'),
        });
      }
    });
  const pending = [
    ...card.claims.map((each) => ({ claim: each, program: undefined })),
    ...programs.flatMap(({ claims, name }) => claims.map((each) => ({ claim: each, program: name }))),
  ].filter(({ claim: { status } }) => status === 'pending');

  return (
    <>
      <Head
        shop={{ businessVertical: card.business_vertical, logoUrl: card.logo_url }}
        title={card.business_name}
        // The title is the name on the home screen as well, where another shop's card may lie beside it.
        tab={`${card.business_name} · ${tradeOf(card.business_vertical).name} Pass`}
      >
        <p>{say('Card of {name}', { name: card.public_label })}</p>
      </Head>
      <main class="wide">
        <div class="column">
          <Flippable card={card} drawing={drawing} />
          <div class="pair">
            <Button label={say('Save the card')} busy={working === 'save'} onPress={save} />
            <Button label={say('To the Home Screen')} onPress={() => setSheet('install')} />
          </div>
          <div ref={status}>
            <Notice text={message || first} />
          </div>
          {pending.length > 0 ? (
            <section class="card rows">
              {pending.map(({ claim: each, program }) => (
                <ClaimRow
                  key={each.id}
                  claim={each}
                  state={say('READY TO SCAN')}
                  label={say('View')}
                  onOpen={() => setClaim({ claim: each, program })}
                />
              ))}
            </section>
          ) : null}
          {card.credit ? <Utang credit={card.credit} onPay={() => setSheet('pay')} /> : null}
        </div>
        <div class="column">
          <Rewards
            card={card}
            claiming={working}
            onClaim={({ id, reward_name: name, points_cost: cost }) =>
              take(
                { id, name },
                () => claimReward(token, id),
                undefined,
                say('{points} points reserved. Present this one-time QR at checkout.', {
                  points: cost.toLocaleString('en-PH'),
                }),
              )
            }
          />
          {programs.map((program) => (
            <CardPanel
              key={program.id}
              token={token}
              card={program}
              claiming={working}
              onClaim={(item) =>
                take(
                  item,
                  () => claimProgramReward(token, program.id, item.id),
                  program,
                  say('{reward} is reserved. Present its one-time QR to staff.', { reward: item.name }),
                )
              }
              onOpen={(each) => setClaim({ claim: each, program: program.name })}
              again={again}
              onAsked={async (told, isDone) => {
                setMessage(told);
                if (isDone) await again();
              }}
            />
          ))}
          {card.store ? (
            <a class="button" href={`/korvel/distribution/${encodeURIComponent(card.store.slug)}`}>
              {say('Order from {store}', { store: card.store.displayName })}
            </a>
          ) : null}
        </div>
      </main>
      {failure ? (
        <Sheet title={failure.title} onClose={() => setFailure(undefined)}>
          <p>{failure.text}</p>
          <Button main label={say('Got it')} onPress={() => setFailure(undefined)} />
        </Sheet>
      ) : null}
      {claim ? <ClaimSheet {...claim} onClose={() => setClaim(undefined)} /> : null}
      {sheet === 'install' ? (
        <InstallSheet trade={tradeOf(card.business_vertical).name} onClose={() => setSheet(undefined)} />
      ) : null}
      {sheet === 'pay' && card.credit ? (
        <PayUtang
          token={token}
          credit={card.credit}
          again={again}
          onClose={() => setSheet(undefined)}
          onSent={async (told) => {
            setSheet(undefined);
            setMessage(told);
            await again();
          }}
        />
      ) : null}
    </>
  );
}

const TURN_MS = 150;

function Flippable({
  card,
  drawing,
}: {
  card: PublicCustomerCard;
  drawing: { current: SVGSVGElement | null };
}) {
  const [isBack, setBack] = useState(false);
  const [isTurning, setTurning] = useState(false);
  const { canFlip } = sidesOf(card.programs);
  const face = <GoldCard card={card} number={number} link={link} isBack={isBack} drawing={drawing} />;
  if (!canFlip) return face;
  const flip = () => {
    if (isTurning) return;
    setTurning(true);
    setTimeout(() => {
      setBack(!isBack);
      setTurning(false);
    }, TURN_MS);
  };
  return (
    <button
      type="button"
      class={`flip${isTurning ? ' turning' : ''}`}
      aria-label={isBack ? say('Show points and membership side') : say('Show punch card side')}
      onClick={flip}
    >
      {face}
    </button>
  );
}

interface RewardsProps {
  card: PublicCustomerCard;
  claiming?: string;
  onClaim: (reward: Reward) => void;
}

/** Shows what the points buy, and how far the next reward is. */
function Rewards({ card: { rewards, available_to_claim: points }, claiming, onClaim }: RewardsProps) {
  if (rewards.length === 0) return null;
  return (
    <>
      <h2>{say('What your {points} points get you', { points: points.toLocaleString('en-PH') })}</h2>
      {rewards.some(({ claimable }) => claimable) ? <ClaimHint /> : null}
      <section class="card rows">
        {rewards.map((reward) => {
          const { id, reward_name, description, points_cost: cost, claimable } = reward;
          return (
            <div key={id} class="row">
              <span class="tile" aria-hidden>
                ★
              </span>
              <div class="grow">
                <b class="two">{reward_name}</b>
                {description ? <p class="muted two">{description}</p> : null}
                <p class="muted">
                  {claimable
                    ? say('{points} points', { points: cost.toLocaleString('en-PH') })
                    : say('{points} more points', {
                        points: Math.max(0, cost - points).toLocaleString('en-PH'),
                      })}
                </p>
                {claimable ? null : (
                  <div class="bar">
                    <i style={{ width: `${Math.min(100, (100 * Math.max(0, points)) / cost)}%` }} />
                  </div>
                )}
              </div>
              {claimable ? (
                <Button
                  label={say('Claim')}
                  about={reward_name}
                  busy={claiming === id}
                  disabled={Boolean(claiming)}
                  onPress={() => onClaim(reward)}
                />
              ) : null}
            </div>
          );
        })}
      </section>
    </>
  );
}

const REQUESTS = { pending: 'Being checked', approved: 'Received', rejected: 'Declined' };
const DAY_MS = 86_400_000;

function dueText(due: string): { text: string; tone: string } {
  const days = Math.round((Date.parse(due) - Date.parse(philippineBusinessDate())) / DAY_MS);
  if (days < 0)
    return { text: say('Your utang · overdue since {date}', { date: dayText(due) }), tone: 'late' };
  if (days > 7) return { text: say('Your utang · due {date}', { date: dayText(due) }), tone: '' };
  if (days === 0) return { text: say('Your utang · due today'), tone: 'soon' };
  if (days === 1) return { text: say('Your utang · due tomorrow'), tone: 'soon' };
  return { text: say('Your utang · due in {days} days', { days }), tone: 'soon' };
}

function Utang({ credit, onPay }: { credit: NonNullable<PublicCustomerCard['credit']>; onPay: () => void }) {
  const { balance, credit_limit: limit, due_date: due } = credit.account;
  const { text, tone } = balance > 0 && due ? dueText(due) : { text: say('Your utang'), tone: '' };
  return (
    <section class="card">
      <div class="row">
        <div class="grow">
          <h2 class={tone}>{text}</h2>
          <p class="figure">{formatPeso(balance)}</p>
          <p class="muted">
            {say('Still available: {amount} of {limit}', {
              amount: formatPeso(Math.max(0, limit - balance)),
              limit: formatPeso(limit),
            })}
          </p>
        </div>
        {leftToPay(credit) > 0 ? <Button main label={say('Pay now')} onPress={onPay} /> : null}
      </div>
      {credit.payment_requests.slice(0, 5).map(({ id, amount, status, review_note: note, created_at }) => (
        <div key={id} class="row">
          <div class="grow">
            <b>{say('Your payment')}</b>
            <p class="muted">{[say(dayText(created_at)), note].filter(Boolean).join(' · ')}</p>
          </div>
          <div>
            <b>{formatPeso(amount)}</b>
            <p class={status === 'approved' ? 'good' : status === 'rejected' ? 'late' : 'soon'}>
              {say(REQUESTS[status])}
            </p>
          </div>
        </div>
      ))}
      {credit.transactions.length > 0 ? (
        <details>
          <summary>{say('What it is made of')}</summary>
          {credit.transactions.slice(0, 30).map(({ id, type, amount, description, created_at }) => (
            <div key={id} class="row">
              <div class="grow">
                {description}
                <p class="muted">{say(dayText(created_at))}</p>
              </div>
              <b
                class={type === 'payment' ? 'good' : undefined}
              >{`${type === 'payment' ? '−' : ''}${formatPeso(amount)}`}</b>
            </div>
          ))}
        </details>
      ) : null}
    </section>
  );
}

const COMPACT = 620;

function ClaimSheet({ claim, program, onClose }: { claim: Claim; program?: string; onClose: () => void }) {
  const { requirement, program_type: kind, expires_at: expires } = claim;
  const reserved = program
    ? reservedText(kind, requirement, say)
    : say('{points} points reserved', { points: requirement.toLocaleString('en-PH') });
  return (
    <Sheet
      title={program ? say('Redeem {program}', { program }) : say('Redeem Reward')}
      subtitle={claim.reward_name}
      onClose={onClose}
    >
      <Qr
        value={claimQrValue(claim.claim_code)}
        name={say('Reward code')}
        width={innerWidth < COMPACT ? 208 : 250}
      />
      <p class="code">{claim.claim_code}</p>
      <p>
        {program
          ? say(CLAIM_USE, { kind: kind ?? '' })
          : say(
              'Present this QR to a staff member. A QR/2D barcode scanner inserts the code directly into checkout. For a 1D-only scanner, staff can type the short code below the QR.',
            )}
      </p>
      <div class="notice">
        <b>{reserved}</b>
        <p>
          {program
            ? say('One verified redemption completes the claim. Repeated scans are rejected.')
            : say(
                'One verified scan deducts the points and disables this claim immediately. Duplicate scans are rejected.',
              )}
        </p>
      </div>
      <p class="muted center">{say('Expires {time}', { time: wholeTimeText(expires) })}</p>
    </Sheet>
  );
}

const InstallSheet = ({ trade, onClose }: { trade: string; onClose: () => void }) => (
  <Sheet
    title={say('Save this rewards pass')}
    subtitle={say('The same private link and current points will reopen—no Korvel sign-in.')}
    onClose={onClose}
  >
    <ol>
      <li>
        {say(
          'iPhone/iPad: open this link in Safari and tap Share. Android: open it in Chrome and tap the ⋮ menu.',
        )}
      </li>
      <li>{say('Choose Add to Home Screen, keep the suggested name, then tap Add.')}</li>
      <li>{say('Open the new {trade} Pass icon. It returns directly to this customer card.', { trade })}</li>
    </ol>
    <Button main label={say('Got it')} onPress={onClose} />
  </Sheet>
);

open(LoyaltyCheckPage);
