import { randomBytes } from 'node:crypto';
import type { Mailbox } from '@/cloud/auth/mailbox';
import type { Database } from '@/cloud/database';
import { type Answer, HttpError, json, type Request, readJson } from '@/cloud/http';
import type { Claims } from '@/cloud/tokens';
import { movedDate } from '@/platform/values/movedDate';

/** One thing that goes wrong, for requests whose address names `on` (a table, a procedure, "auth", "*"). */
export interface Fault {
  on: string;
  /** "hang up" loses the request, "lose the answer" does the work and then breaks the connection. */
  outcome?: 'refuse' | 'hang up' | 'lose the answer';
  status?: number;
  code?: string;
  message?: string;
  /** After so many requests it is over. */
  times?: number;
}

export interface Switches {
  delayMs: number;
  /** No request arrives and no socket stays open. */
  offline: boolean;
  faults: Fault[];
  storageFull: boolean;
  /** New accounts wait until their address is confirmed. */
  confirmEmail: boolean;
  /** The address from which requests seem to come. */
  callerAddress: string;
  /** How long an access token lives. */
  tokenSeconds: number;
}

const calm = (): Switches => ({
  delayMs: 0,
  offline: false,
  faults: [],
  storageFull: false,
  confirmEmail: false,
  callerAddress: '127.0.0.1',
  tokenSeconds: 3600,
});

const RealDate = Date;
let clockOffset = 0;

/** The database has its time from the same clock. */
function setAhead(ms: number): void {
  clockOffset = ms;
  if (globalThis.Date === RealDate) globalThis.Date = movedDate(() => clockOffset);
}

interface Levers {
  database: Database;
  mailbox: Mailbox;
  serviceKey: string;
  dropSockets(): void;
  /** Every session ends: its tokens are refused, and no refresh helps. */
  endSessions(): Promise<void>;
}

/**
 * The switches for tests and for trying things by hand. Their address holds a secret, so that no other page
 * of the same browser can use them.
 *
 *   GET    <address>            the switches, the mails and the service key
 *   PATCH  <address>            { "delayMs": 2000, "faults": [{ "on": "korvel_branches", "status": 503 }] }
 *   DELETE <address>            everything calm again
 *   POST   <address>/drop       cuts the open sockets once
 *   POST   <address>/expire     ends every session
 *   POST   <address>/clock      { "ahead": 86400000 }: it is a day later
 *   POST   <address>/mail       what an edge function sends: { "to", "subject", "html" }
 *   POST   <address>/sql        { "sql": "select 1", "claims": { "role": "authenticated", "sub": "…" } }
 */
export class Control {
  readonly path = `/control/${randomBytes(16).toString('hex')}`;
  switches = calm();

  constructor(private readonly levers: Levers) {}

  async handle(request: Request): Promise<Answer> {
    const action = request.path.slice(this.path.length);
    switch (`${request.method} ${action}`) {
      case 'GET ':
        break;
      case 'PATCH ': {
        const wanted = readJson(request);
        const unknown = Object.keys(wanted).find((name) => !Object.hasOwn(this.switches, name));
        if (unknown) throw new HttpError(400, { message: `There is no switch "${unknown}"` });
        this.switches = { ...this.switches, ...wanted };
        if (this.switches.offline) this.levers.dropSockets();
        break;
      }
      case 'DELETE ':
        this.switches = calm();
        break;
      case 'POST /drop':
        this.levers.dropSockets();
        break;
      case 'POST /expire':
        await this.levers.endSessions();
        break;
      case 'POST /clock':
        setAhead(Number(readJson(request).ahead));
        return json(200, {});
      case 'POST /mail': {
        const { to, subject, html } = readJson(request);
        this.levers.mailbox.deliverPage(String(to), String(subject), String(html));
        return json(200, { id: randomBytes(8).toString('hex') });
      }
      case 'POST /sql':
        return this.run(readJson(request));
      default:
        throw new HttpError(404, { message: `${request.method} ${action} is no switch` });
    }
    return json(200, {
      ...this.switches,
      mails: this.levers.mailbox.list(),
      serviceKey: this.levers.serviceKey,
    });
  }

  /** The fault that this request meets; counts it as used. */
  faultFor(path: string): Fault | null {
    const names = path.split('/');
    const fault = this.switches.faults.find(
      ({ on, times }) => times !== 0 && (on === '*' || names.includes(on)),
    );
    if (fault?.times) fault.times -= 1;
    return fault ?? null;
  }

  private async run({ sql, claims }: { sql?: unknown; claims?: unknown }): Promise<Answer> {
    const statement = String(sql);
    try {
      const rows = claims
        ? await this.levers.database.as(claims as Claims, (session) => session.rows(statement))
        : await this.levers.database.rows(statement);
      return json(200, rows);
    } catch (error) {
      const { message, code } = error as { message: string; code?: string };
      return json(400, { message, code });
    }
  }
}
