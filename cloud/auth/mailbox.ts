/*
 * Keeps outgoing mail in the memory of this process and shows it as a web page. Messages come in
 * as fields through deliver, or as HTML through deliverPage, which reduces them to text and one
 * link and then calls deliver. The page builder at the end also serves the sign-in form.
 */
import { type Answer, escapeHtml, page } from '@/cloud/http';

export interface Mail {
  to: string;
  subject: string;
  text: string;
  /** The code and the link inside, for whoever reads the mail with a program. */
  code?: string;
  link?: string;
  sentAt: string;
}

/** The e-mails that a hosted project would send. Nothing leaves this machine: they wait on the page /mail. */
export class Mailbox {
  private mails: Mail[] = [];

  deliver(mail: Omit<Mail, 'sentAt'>): void {
    // Newest first, so the cut at 200 drops the oldest. A new array is made each time, so a list
    // handed out earlier does not change.
    this.mails = [{ ...mail, sentAt: new Date().toISOString() }, ...this.mails].slice(0, 200);
  }

  /** A message that comes as a web page, with one link in it. */
  deliverPage(to: string, subject: string, html: string): void {
    // Decodes decimal entities only: "&#39;" becomes an apostrophe, while named ones such as
    // "&amp;" stay as they are.
    const plain = (text: string) => text.replace(/&#(\d+);/g, (_, code) => String.fromCharCode(Number(code)));
    const link = /href="([^"]+)"/.exec(html)?.[1];
    // The link goes first, together with its words, because it is kept separately. Other tags
    // become spaces, so that words of neighbouring elements do not run together. Entities are
    // decoded last, since a decoded "<" would otherwise be taken for the start of a tag.
    const text = plain(html.replace(/<a .*?<\/a>/gs, '').replace(/<[^>]+>/g, ' ')).trim();
    this.deliver({ to, subject, text, ...(link ? { link: plain(link) } : {}) });
  }

  list(): readonly Mail[] {
    return this.mails;
  }

  show(): Answer {
    const mails = this.mails.map(
      (mail) => `<article><header><strong>${escapeHtml(mail.subject)}</strong>
<span>${escapeHtml(mail.to)}</span><time>${escapeHtml(new Date(mail.sentAt).toLocaleString('en-PH'))}</time></header>
<p>${escapeHtml(mail.text)}</p>
${mail.code ? `<p class="code">${escapeHtml(mail.code)}</p>` : ''}
${mail.link ? `<p><a href="${escapeHtml(mail.link)}">Open the link</a></p>` : ''}</article>`,
    );
    return page(
      200,
      localPage(
        'Mail',
        `<h1>Mail sent by the local cloud</h1>
<p class="quiet">Nothing is really sent. Every message to every address waits here until the cloud stops.</p>
${mails.join('\n') || '<p>No mail yet.</p>'}`,
      ),
    );
  }
}

/**
 * Escapes the title but inserts the body as it is, so callers must escape every value that they
 * put into it.
 */
export const localPage = (title: string, body: string) => `<!doctype html>
<html lang="en"><head><meta charset="utf-8"><meta name="viewport" content="width=device-width, initial-scale=1">
<title>${escapeHtml(title)}</title><style>
body { font: 16px/1.5 system-ui, sans-serif; color: #17313b; background: #f4f8f8; margin: 0; padding: 24px; }
main { max-width: 560px; margin: 0 auto; }
h1 { font-size: 22px; }
article, form { background: #fff; border: 1px solid #d9e4e5; border-radius: 12px; padding: 16px 20px; margin: 12px 0; }
header { display: flex; flex-wrap: wrap; gap: 4px 12px; justify-content: space-between; }
.quiet, header span, time { color: #5b7178; font-size: 14px; }
.code { font: 600 28px/1.2 ui-monospace, monospace; letter-spacing: 6px; }
label { display: block; font-weight: 600; margin: 12px 0 4px; }
input { font: inherit; width: 100%; box-sizing: border-box; padding: 10px 12px; border: 1px solid #b9c9cc; border-radius: 8px; }
button { font: inherit; font-weight: 600; padding: 10px 16px; margin: 16px 8px 0 0; border-radius: 8px; border: 1px solid #0d766e; background: #0d766e; color: #fff; cursor: pointer; }
button.plain { background: #fff; color: #0d766e; }
</style></head><body><main>${body}</main></body></html>`;
