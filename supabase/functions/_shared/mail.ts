import { escapeHtml } from './reportMail.ts';

export interface Delivery {
  status: 'sent' | 'failed' | 'not_configured';
  id: string | null;
  error: string | null;
}

export const canSendMail = (): boolean => Boolean(Deno.env.get('KORVEL_MAIL_URL'));

/**
 * Hands a page to the mail service of the project's settings: an address that takes { from, to, subject, html } as JSON, and its
 * key.
 */
export async function sendPage(mail: { to: string; subject: string; html: string }): Promise<Delivery> {
  const service = Deno.env.get('KORVEL_MAIL_URL');
  if (!service) return { status: 'not_configured', id: null, error: null };
  try {
    const response = await fetch(service, {
      method: 'POST',
      headers: {
        authorization: `Bearer ${Deno.env.get('KORVEL_MAIL_KEY') ?? ''}`,
        'content-type': 'application/json',
      },
      body: JSON.stringify({ from: Deno.env.get('KORVEL_MAIL_FROM'), ...mail }),
      signal: AbortSignal.timeout(8000),
    });
    if (!response.ok) return { status: 'failed', id: null, error: `mail_service_${response.status}` };
    const answer = await response.json().catch(() => ({}));
    return { status: 'sent', id: typeof answer?.id === 'string' ? answer.id : null, error: null };
  } catch {
    return { status: 'failed', id: null, error: 'mail_service_unreachable' };
  }
}

/** A sentence with a link. Without a mail service the owner passes the link on by other means. */
export const sendMail = ({
  text,
  link,
  linkLabel,
  ...mail
}: {
  to: string;
  subject: string;
  text: string;
  link: string;
  linkLabel: string;
}): Promise<Delivery> =>
  sendPage({
    ...mail,
    html: `<p>${escapeHtml(text)}</p><p><a href="${escapeHtml(link)}">${escapeHtml(linkLabel)}</a></p>`,
  });
