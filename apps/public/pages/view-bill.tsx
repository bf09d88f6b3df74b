/** @jsxImportSource preact */
import type { PayableStatus } from '@/apps/korvel/services/purchasing/supplierBills';
import { askCloud } from '@/apps/public/kit/cloud';
import { open } from '@/apps/public/kit/Page';
import { say } from '@/apps/public/kit/say';
import { type EndedLink, longDay, php, token } from '@/apps/public/paper/linkedPaper';
import { Linked, PaperHead } from '@/apps/public/paper/PaperPage';

/** The part of a bill that its supplier may see. */
interface PlenboPublicBill {
  business: { name: string; branch: string; address?: string };
  billNumber: string;
  supplierName: string;
  status: PayableStatus;
  description?: string;
  billDate?: string;
  dueDate?: string;
  originalAmount: number;
  remainingBalance: number;
  payments: ReadonlyArray<{ id: string; effectiveAt: string; reference?: string; amount: number }>;
}

const STATES: Readonly<Record<PayableStatus, string>> = {
  unpaid: 'Unpaid',
  partially_paid: 'Partially paid',
  overdue: 'Overdue',
  paid: 'Paid',
  cancelled: 'Cancelled',
};

const Page = () => (
  <Linked
    opening={say('Opening secure bill…')}
    unavailable={say('Bill unavailable')}
    incomplete={say('This bill link is incomplete.')}
    expired={say('This bill link is unavailable or expired.')}
    load={() => askCloud<PlenboPublicBill | EndedLink>('plenbo_public_bill_lookup', { p_token: token })}
  >
    {(bill) => <BillPage bill={bill} />}
  </Linked>
);

function BillPage({ bill }: { bill: PlenboPublicBill }) {
  const { business, originalAmount, remainingBalance, payments } = bill;
  return (
    <>
      <PaperHead template={null} business={business.name}>
        <p>{[business.branch, business.address].filter(Boolean).join(' · ')}</p>
        <p>{say('Bill {number}', { number: bill.billNumber })}</p>
      </PaperHead>
      <main class="paper">
        <section class="card">
          <div class="row">
            <div class="grow">
              <p class="caption">{say('SUPPLIER')}</p>
              <p class="whom">{bill.supplierName}</p>
            </div>
            <span class="chip">{say(STATES[bill.status]).toUpperCase()}</span>
          </div>
          {bill.description ? <p>{bill.description}</p> : null}
          <div class="tiles">
            <div>
              <p class="caption">{say('BILL DATE')}</p>
              <p>{longDay(bill.billDate)}</p>
            </div>
            <div>
              <p class="caption">{say('DUE DATE')}</p>
              <p>{longDay(bill.dueDate)}</p>
            </div>
          </div>
        </section>
        <section class="card sums">
          <p class="caption">{say('ACCOUNT SUMMARY')}</p>
          <div>
            <span>{say('Original amount')}</span>
            <span class="amount">{php(originalAmount)}</span>
          </div>
          <div>
            <span>{say('Payments received')}</span>
            <span class="amount">{php(Math.max(0, originalAmount - remainingBalance))}</span>
          </div>
          {bill.status === 'cancelled' ? null : (
            <div class="total">
              <span>{say('Balance due')}</span>
              <span class="amount">{php(remainingBalance)}</span>
            </div>
          )}
        </section>
        <section class="card">
          <p class="caption">{say('PAYMENT HISTORY')}</p>
          {payments.length === 0 ? (
            <p class="muted">{say('No payment has been recorded for this bill.')}</p>
          ) : (
            payments.map((payment) => (
              <div key={payment.id} class="item">
                <div class="grow">
                  <p>{longDay(payment.effectiveAt)}</p>
                  <p class="muted">{payment.reference || say('Payment received')}</p>
                </div>
                <b class="amount">{php(payment.amount)}</b>
              </div>
            ))
          )}
        </section>
        <p class="muted center">
          {say(
            'This read-only page contains supplier-facing bill totals only. Internal staff, device, audit, and accounting administration data are not exposed.',
          )}
        </p>
      </main>
    </>
  );
}

open(Page);
