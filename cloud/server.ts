/*
 * Runs an HTTP server on the loopback address that puts REST, auth, storage, functions and live
 * connections behind one URL, over one database and one token signer. A request passes the host
 * check, then goes either to the control path or through the switches and faults set there, then
 * through the key check to the API that its path names. Whatever is thrown on the way becomes a
 * JSON refusal. The REST API and the sockets start before the server listens; what needs the URL
 * is built afterwards, since the port is known only then.
 */
import { createServer, type Server } from 'node:http';
import type { AddressInfo } from 'node:net';
import { AuthApi } from '@/cloud/auth/api';
import { Mailbox } from '@/cloud/auth/mailbox';
import { AuthSessions } from '@/cloud/auth/sessions';
import { Control } from '@/cloud/control';
import type { Database } from '@/cloud/database';
import { FunctionRuntime, isOpenFunction } from '@/cloud/functions/runtime';
import { type Answer, HttpError, json, type Request, readRequest, send } from '@/cloud/http';
import { RealtimeSockets } from '@/cloud/realtime/sockets';
import { BrowserRelay } from '@/cloud/relay';
import { RestApi } from '@/cloud/rest/api';
import { apiError } from '@/cloud/rest/errors';
import { StorageApi } from '@/cloud/storage/api';
import { type Claims, TokenError, TokenSigner } from '@/cloud/tokens';
import { sendWeeklyReports } from '@/cloud/weeklyReports';

/** Addresses that a browser opens by itself, from a link or a picture. */
const opensWithoutKey = ({ method, path }: Request) =>
  /^\/auth\/v1\/(authorize|consent|settings)$/.test(path) ||
  (method === 'GET' && path === '/auth/v1/verify') ||
  isOpenFunction(path) ||
  (method !== 'POST' && StorageApi.opensWithoutKey(path));

/** A stranger's page can give its own name the address of this machine, and would then count as one of ours. */
const namesThisMachine = (host = '') => /^(localhost|127\.0\.0\.1|\[::1\])(:\d+)?$/.test(host);

/**
 * In seconds, the unit of iat and exp in a token: 315,360,000, leap days left out.
 */
const YEARS_10 = 10 * 365 * 24 * 3600;

export interface CloudServer {
  url: string;
  anonKey: string;
  controlUrl: string;
  close(): Promise<void>;
}

/** Answers on one machine what the app asks of a hosted project. */
export async function startServer(options: {
  /**
   * The server takes this over: close() closes it too.
   */
  database: Database;
  /**
   * The keys follow from this secret and fixed times alone, so the same secret gives the same keys
   * after a restart.
   */
  secret: string;
  port: number;
}): Promise<CloudServer> {
  const { database } = options;
  const signer = new TokenSigner(options.secret);
  // The same at every start, so that a page opened yesterday still holds a valid key.
  const keyFor = (role: 'anon' | 'service_role') =>
    signer.sign({ iss: 'supabase', role, iat: 1_700_000_000, exp: 1_700_000_000 + YEARS_10 });

  const mailbox = new Mailbox();
  const rest = await RestApi.start(database);
  const sockets = new RealtimeSockets(database, signer);
  await sockets.start();

  // From here on to the last listener nothing may wait: a page may already be asking.
  // A busy machine may send its next request in the moment in which an idle line is closed.
  const server = createServer({ keepAliveTimeout: 10 * 60_000 });
  const url = `http://localhost:${await listen(server, options.port)}`;
  const control = new Control({
    database,
    mailbox,
    serviceKey: keyFor('service_role'),
    dropSockets: () => sockets.drop(),
    async endSessions() {
      // The delete itself returns the ids, so the signer hears of exactly the sessions that went,
      // even if another begins meanwhile.
      const ended = await database.rows<{ id: string }>('delete from auth.sessions returning id');
      signer.expireSessions(ended.map(({ id }) => id));
    },
  });
  // Switches are handed over as functions, here and below, because they change while the server
  // runs; a plain value would stay as it was at the start.
  const sessions = new AuthSessions(signer, `${url}/auth/v1`, () => control.switches.tokenSeconds);
  const auth = new AuthApi(database, sessions, mailbox, url, () => control.switches.confirmEmail);

  const storage = new StorageApi(database, signer, () => control.switches.storageFull);
  const functions = new FunctionRuntime({
    SUPABASE_URL: url,
    SUPABASE_ANON_KEY: keyFor('anon'),
    SUPABASE_SERVICE_ROLE_KEY: keyFor('service_role'),
    KORVEL_MAIL_URL: `${url}${control.path}/mail`,
    KORVEL_MAIL_FROM: 'korvel@localhost',
  });

  // A bearer token wins over the key, and a bad one is refused even if the key is good. With
  // neither, the caller is anon, which happens only on paths that open without a key.
  const claimsOf = (request: Request): Claims => {
    const key = request.headers.apikey ?? request.query.get('apikey');
    const bearer = request.headers.authorization?.replace(/^Bearer /i, '');
    if (!bearer && !key) return { role: 'anon' };
    try {
      return signer.verify(String(bearer || key));
    } catch (error) {
      // An error of another kind while reading a token still means an unusable token, so it
      // becomes a 401 here and not the general 500 further down.
      if (!(error instanceof TokenError)) throw apiError(401, 'PGRST301', 'Expected 3 parts in JWT');
      throw apiError(401, error.reason === 'expired' ? 'PGRST303' : 'PGRST301', error.message);
    }
  };

  const requireKey = (request: Request): void => {
    const key = request.headers.apikey ?? request.query.get('apikey');
    if (!key) {
      throw new HttpError(401, {
        message: 'No API key found in request',
        hint: 'No `apikey` request header or url param was found.',
      });
    }
    try {
      signer.verify(String(key));
    } catch {
      throw new HttpError(401, { message: 'Invalid API key' });
    }
  };

  const answer = async (request: Request): Promise<Answer> => {
    const { method, path } = request;
    // A preflight carries no key, so it has to be answered before the key check.
    if (method === 'OPTIONS') return { status: 204 };
    if (method === 'GET' && path === '/mail') return mailbox.show();
    if (!opensWithoutKey(request)) requireKey(request);
    if (path.startsWith('/rest/v1/')) return rest.handle(request, claimsOf(request));
    if (path.startsWith('/auth/v1/')) {
      // Null tells the auth API that no bearer token came; claimsOf would have fallen back to the
      // key.
      return auth.handle(request, request.headers.authorization ? claimsOf(request) : null);
    }
    if (path.startsWith('/storage/v1/object/')) return storage.handle(request, claimsOf(request));
    if (path.startsWith('/functions/v1/')) {
      // Called only for its refusal: a bad or expired token ends the request before the function
      // runs.
      claimsOf(request);
      return functions.handle(request);
    }
    throw new HttpError(404, { message: `${path} is not served` });
  };

  server.on('request', async (incoming, response) => {
    try {
      if (!namesThisMachine(incoming.headers.host)) throw new HttpError(403, { message: 'Unknown host' });
      const request = await readRequest(incoming, url);
      // Control comes before the switches, otherwise a server set offline could not be switched
      // back on.
      if (request.path.startsWith(control.path)) {
        send(response, await control.handle(request), incoming);
        return;
      }
      const { delayMs, offline, callerAddress } = control.switches;
      // Replaces whatever the caller sent under this name, so the address is the one the switches
      // give.
      request.headers['cf-connecting-ip'] = callerAddress;
      // A browser asks beforehand whether it may ask. Those questions hold up a connection even after their page has gone.
      const isPreflight = request.method === 'OPTIONS';
      // A preflight takes no fault, or it would use up one that was meant for the request behind
      // it.
      const fault = isPreflight ? null : control.faultFor(request.path);
      if (delayMs && !isPreflight) await new Promise((resolve) => setTimeout(resolve, delayMs));
      // The socket is cut without an answer, so the client sees a network failure and not a
      // status. The work has not begun, unlike with 'lose the answer', where the socket is cut
      // after answer() has finished.
      if (offline || fault?.outcome === 'hang up') {
        incoming.socket.destroy();
        return;
      }
      if (fault && fault.outcome !== 'lose the answer') {
        const { status = 503, code = null, message = 'Service Unavailable' } = fault;
        throw new HttpError(status, { code, message, details: null, hint: null });
      }
      const answered = await answer(request);
      if (fault) incoming.socket.destroy();
      else send(response, answered, incoming);
    } catch (error) {
      if (!(error instanceof HttpError)) console.error(error);
      const refusal =
        error instanceof HttpError ? error : new HttpError(500, { message: 'Internal server error' });
      send(
        response,
        json(refusal.status, refusal.body, { 'x-supabase-api-version': '2024-01-01' }),
        incoming,
      );
    }
  });
  sockets.acceptFrom(server, () => control.switches.offline);
  const stopReports = sendWeeklyReports(url, keyFor('service_role'));
  const relay = new BrowserRelay();
  relay.acceptFrom(server, namesThisMachine);

  return {
    url,
    anonKey: keyFor('anon'),
    controlUrl: `${url}${control.path}`,
    // The order matters. Reports stop first, since they call this server. Upgraded connections are
    // not covered by closeAllConnections, so sockets and relay end their own. server.close calls
    // back only when open connections are gone, and the database goes last because requests use
    // it.
    async close() {
      stopReports();
      sockets.drop();
      relay.close();
      server.closeAllConnections();
      await new Promise((resolve) => server.close(resolve));
      await database.close();
    },
  };
}

/** Answers the port: 0 asks for any that is free. */
const listen = (server: Server, port: number) =>
  new Promise<number>((resolve, reject) => {
    // A port that is taken is reported by this event, not thrown by listen, so without it the
    // start would never settle.
    server.once('error', reject);
    server.listen(port, '127.0.0.1', () => resolve((server.address() as AddressInfo).port));
  });
