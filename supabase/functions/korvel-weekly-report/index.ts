import { callerClient } from '../_shared/clients.ts';
import { Refusal, serveActions, text } from '../_shared/http.ts';
import { canSendMail, sendPage } from '../_shared/mail.ts';
import { type ReportMail, reportMail } from '../_shared/reportMail.ts';

type Report = Omit<ReportMail, 'note'> & { recipient: string | null };

const today = () => new Date(Date.now() + 8 * 60 * 60 * 1000).toISOString().slice(0, 10);

/** Called by the clock of the project for what is due, or by an owner who wants it now. The database says who may. */
serveActions(async (body, request) => {
  if (body.action === 'check') return { status: canSendMail() ? 'ready' : 'not_configured' };
  const place = { p_business_id: text(body.businessId), p_branch_id: text(body.branchId) };
  const byHand = body.action === 'send_now';
  if (!byHand && body.action !== 'send') throw new Refusal('invalid_request');
  const caller = callerClient(request);
  const until = today();
  const claim = { ...place, p_period_end: until, p_by_hand: byHand };
  const { data: isOurs, error: refused } = await caller.rpc('korvel_claim_weekly_report', claim);
  if (refused) throw new Refusal('not_allowed', 403);
  if (!isOurs) return { status: 'sent_already' };

  const settle = (error: string | null) =>
    caller.rpc('korvel_settle_weekly_report', { ...place, p_period_end: until, p_error: error });
  try {
    const { data, error } = await caller.rpc('korvel_weekly_report', { ...place, p_until: until });
    if (error) throw new Error(error.message);
    const report = data as Report;
    const to = text(body.recipientEmail) || text(report.recipient);
    if (!to) throw new Error('no_recipient');
    const refusal = await caller.rpc('korvel_refuse_report_mail', { ...place, p_email: to });
    if (refusal.error) throw new Error(refusal.error.message);
    if (refusal.data) {
      await settle(refusal.data);
      return { status: 'refused', reason: refusal.data };
    }
    const sent = await sendPage({
      to,
      ...reportMail({ ...report, note: 'You get this mail because it was turned on under Reports.' }),
    });
    await settle(sent.status === 'sent' ? null : (sent.error ?? sent.status));
    return { status: sent.status };
  } catch (error) {
    await settle(error instanceof Error ? error.message : 'failed');
    throw error;
  }
});
