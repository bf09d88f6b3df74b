const EVERY_MS = 10 * 60_000;

/**
 * Does what the clock of a hosted project does: has each weekly report sent that is due by now. Answers how
 * to stop it.
 */
export function sendWeeklyReports(url: string, serviceKey: string): () => void {
  const ask = (path: string, body: object) =>
    fetch(`${url}${path}`, {
      method: 'POST',
      headers: {
        apikey: serviceKey,
        authorization: `Bearer ${serviceKey}`,
        'content-type': 'application/json',
      },
      body: JSON.stringify(body),
    });
  async function send() {
    const due = await (await ask('/rest/v1/rpc/korvel_due_weekly_reports', {})).json();
    for (const { business_id: businessId, branch_id: branchId } of Array.isArray(due) ? due : []) {
      await ask('/functions/v1/korvel-weekly-report', { action: 'send', businessId, branchId });
    }
  }
  // The next turn tries again.
  const timer = setInterval(() => void send().catch(() => undefined), EVERY_MS);
  timer.unref();
  return () => clearInterval(timer);
}
