import { existsSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import WebSocket from 'ws';
import { type Answer, HttpError, type Request } from '@/cloud/http';

const functionsFolder = join(__dirname, '..', '..', 'supabase', 'functions');

const settings = readFileSync(join(functionsFolder, '..', 'config.toml'), 'utf8');

/** Open functions look at their callers themselves: strangers call them from plain pages. */
export const isOpenFunction = (path: string): boolean =>
  settings.includes(`[functions.${path.replace('/functions/v1/', '')}]\nverify_jwt = false`);

type Handler = (request: globalThis.Request) => globalThis.Response | Promise<globalThis.Response>;

/** Runs the edge functions as they are deployed, with what they use of the hosted runtime. */
export class FunctionRuntime {
  private readonly handlers = new Map<string, Promise<Handler>>();
  private loading: Promise<unknown> = Promise.resolve();

  constructor(private readonly settings: Record<string, string>) {}

  async handle(request: Request): Promise<Answer> {
    const name = request.path.replace('/functions/v1/', '').split('/')[0] ?? '';
    if (!/^[a-z0-9-]+$/.test(name) || !existsSync(join(functionsFolder, name, 'index.ts'))) {
      throw new HttpError(404, { code: 'NOT_FOUND', message: 'Requested function was not found' });
    }
    const handler = await this.load(name);
    const { host: _, connection: __, 'content-length': ___, ...headers } = request.headers;
    const response = await handler(
      new Request(request.url, {
        method: request.method,
        headers: headers as Record<string, string>,
        body: request.method === 'GET' || request.method === 'HEAD' ? null : new Uint8Array(request.body),
      }),
    );
    return {
      status: response.status,
      headers: Object.fromEntries(response.headers),
      body: Buffer.from(await response.arrayBuffer()),
    };
  }

  /** One after another, because a function gives its handler to a global name while it loads. */
  private load(name: string): Promise<Handler> {
    const loaded =
      this.handlers.get(name) ??
      this.loading.then(async () => {
        let handler: Handler | undefined;
        const runtime = {
          env: { get: (key: string) => this.settings[key] },
          serve(given: Handler) {
            handler = given;
          },
        };
        // Node has sockets of its own from version 22 on.
        Object.assign(globalThis, { Deno: runtime, WebSocket });
        await import(join(functionsFolder, name, 'index.ts'));
        if (!handler) throw new Error(`The function ${name} serves nothing`);
        return handler;
      });
    this.handlers.set(name, loaded);
    this.loading = loaded.catch(() => this.handlers.delete(name));
    return loaded;
  }
}
