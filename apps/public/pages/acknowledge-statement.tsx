/** @jsxImportSource preact */
import { useState } from 'preact/hooks';
import type { PlenboStatement } from '@/apps/korvel/services/quotations/receivables/plenboReportingRepository';
import { askCloud } from '@/apps/public/kit/cloud';
import { Button, Field, Notice, useWork } from '@/apps/public/kit/controls';
import { open } from '@/apps/public/kit/Page';
import { say } from '@/apps/public/kit/say';
import {
  type EndedLink,
  type LinkedPaper,
  longDay,
  method,
  php,
  reasonOf,
  token,
} from '@/apps/public/paper/linkedPaper';
import { AskThem, Linked, PaperHead, Said } from '@/apps/public/paper/PaperPage';

interface Statement extends LinkedPaper<PlenboStatement> {
  isAcknowledged: boolean;
}

const AGES: Readonly<Record<PlenboStatement['lines'][number]['agingBucket'], string>> = {
  current: 'current',
  '1_30': '1–30 days late',
  '31_60': '31–60 days late',
  '61_90': '61–90 days late',
  over_90: 'Over 90 days late',
};

const Page = () => (
  <Linked
    opening={say('Opening Billing Statement…')}
    unavailable={say('Link unavailable')}
    incomplete={say('This Billing Statement link is incomplete.')}
    expired={say('This link is unavailable or expired.')}
    load={() => askCloud<Statement | EndedLink>('plenbo_public_statement_lookup', { p_token: token })}
  >
    {(found) => <StatementPage statement={found} />}
  </Linked>
);

/** Says when a statement is due. Without a day for all of it, each part or line has its own, as on paper. */
function whenDue({ dueDate, paymentSchedule, lines, carried = [] }: PlenboStatement): string {
  if (dueDate) return '{from} – {until} · due {due}';
  return paymentSchedule.length > 0 || [...lines, ...carried].some((line) => line.snapshot.dueDate)
    ? '{from} – {until}'
    : '{from} – {until} · due upon receipt';
}

function StatementPage({ statement }: { statement: Statement }) {
  const { snapshot, template, number } = statement;
  const [isDone, setDone] = useState(false);
  if (isDone) {
    return (
      <>
        <PaperHead template={template} business={snapshot.business.name} />
        <Said
          mark="✓"
          title={say('Billing Statement acknowledged')}
          text={say('Your acknowledgment was securely recorded.')}
        />
      </>
    );
  }
  const figures = [
    ['Opening', snapshot.openingBalance],
    ['Charges', snapshot.newCharges],
    ['Payments', snapshot.paymentsTotal],
    ['Credits', snapshot.creditsTotal],
    ['Adjustments', snapshot.adjustmentsTotal],
    ['Closing', snapshot.closingBalance],
  ] as const;
  return (
    <>
      <PaperHead template={template} business={snapshot.business.name}>
        <p>{`${snapshot.business.branch} · ${number}`}</p>
      </PaperHead>
      <main class="paper">
        <section class="card">
          <div>
            <p class="caption">{say('PREPARED FOR')}</p>
            <p class="whom">{snapshot.customerName}</p>
            <p class="muted">
              {say(whenDue(snapshot), {
                from: longDay(snapshot.periodStart),
                until: longDay(snapshot.periodEnd),
                due: longDay(snapshot.dueDate),
              })}
            </p>
          </div>
          <p class="figure">{php(snapshot.closingBalance)}</p>
          <div class="tiles">
            {figures.map(([label, amount]) => (
              <div key={label}>
                <p class="caption">{say(label)}</p>
                <b class="amount">{php(amount)}</b>
              </div>
            ))}
          </div>
          <div>
            {snapshot.lines.map((line) => (
              <div key={line.id} class="item">
                <div class="grow">
                  <p>{line.documentNumber || line.description}</p>
                  <p class="muted">
                    {[
                      longDay(line.effectiveDate),
                      line.documentNumber ? line.description : '',
                      line.debit && line.snapshot.dueDate
                        ? say('due {date}', { date: longDay(line.snapshot.dueDate) })
                        : '',
                      line.debit ? say(AGES[line.agingBucket]) : '',
                    ]
                      .filter(Boolean)
                      .join(' · ')}
                  </p>
                </div>
                <div class="amount">
                  <b>{line.debit ? php(line.debit) : `(${php(line.credit)})`}</b>
                  <p class="muted">{php(line.balance)}</p>
                </div>
              </div>
            ))}
            {snapshot.carried?.map((account) => (
              <div key={account.documentNumber} class="item">
                <div class="grow">
                  <p>{account.documentNumber}</p>
                  <p class="muted">
                    {[
                      say('Charged before, and still open'),
                      account.description,
                      account.snapshot.dueDate
                        ? say('due {date}', { date: longDay(account.snapshot.dueDate) })
                        : '',
                      say(AGES[account.agingBucket]),
                    ]
                      .filter(Boolean)
                      .join(' · ')}
                  </p>
                </div>
                <b class="amount">{php(account.balance)}</b>
              </div>
            ))}
          </div>
          {snapshot.paymentSchedule.length > 0 ? (
            <div>
              <p class="caption">{say('PAYMENT SCHEDULE')}</p>
              {snapshot.paymentSchedule.map((part) => (
                <div key={part.id} class="item">
                  <p class="grow">{longDay(part.dueDate)}</p>
                  <b class="amount">{php(part.amount)}</b>
                </div>
              ))}
            </div>
          ) : null}
          <div class="tiles">
            <div>
              <p class="caption">{say('PAYMENT INSTRUCTIONS')}</p>
              {snapshot.paymentInstructions ? <p>{snapshot.paymentInstructions}</p> : null}
              <p>
                {say('Please write this number in the reference:')} <b>{number}</b>
              </p>
            </div>
          </div>
        </section>
        {statement.isAcknowledged ? (
          <Notice text={say('This Billing Statement was acknowledged.')} />
        ) : (
          <Acknowledge onDone={() => setDone(true)} />
        )}
        <AskThem {...statement} />
      </main>
    </>
  );
}

function Acknowledge({ onDone }: { onDone: () => void }) {
  const [name, setName] = useState('');
  const [notes, setNotes] = useState('');
  const [fault, setFault] = useState('');
  const { working, work } = useWork();
  const send = () =>
    work('send', async () => {
      const missing = name.trim().length < 2 ? say('Enter your full name.') : '';
      setFault(missing);
      if (missing) return;
      try {
        await askCloud('plenbo_public_acknowledge_statement', {
          p_token: token,
          p_name: name,
          p_notes: notes,
          p_method: method,
        });
        onDone();
      } catch (error) {
        setFault(reasonOf(error, 'Acknowledgment failed.'));
      }
    });
  return (
    <section class="card">
      <h2>{say('Acknowledge receipt')}</h2>
      <p class="muted">
        {say('Acknowledgment confirms receipt of this Billing Statement. It does not collect a payment.')}
      </p>
      <Field label={say('Full name')} autocomplete="name" value={name} onChange={setName} />
      <Field label={say('Optional notes')} rows={2} value={notes} onChange={setNotes} />
      <Notice text={fault} bad />
      <Button
        main
        label={say('Acknowledge Billing Statement')}
        busyLabel={say('Recording…')}
        busy={working === 'send'}
        onPress={send}
      />
    </section>
  );
}

open(Page);
