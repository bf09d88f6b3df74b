import { type ChildProcess, spawn } from 'node:child_process';
import { cpSync, existsSync, mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { createClient, type SupabaseClient } from '@supabase/supabase-js';
import WebSocket from 'ws';
import type { Mail } from '../auth/mailbox';
import type { Switches } from '../control';

const root = join(__dirname, '..', '..');

/** The client leaves a timer of ten seconds behind, for which Jest would wait. */
export async function closeSockets(devices: readonly SupabaseClient[]): Promise<void> {
  const { setTimeout: start } = globalThis;
  const startLoosely = (...given: Parameters<typeof start>) => start(...given).unref();
  globalThis.setTimeout = startLoosely as typeof start;
  await Promise.all(devices.map((device) => device.removeAllChannels()));
  globalThis.setTimeout = start;
}

interface Started {
  url: string;
  anonKey: string;
  controlUrl: string;
  process: ChildProcess;
}

async function startProcess(folder: string, data: string, port = 0): Promise<Started> {
  const announcement = join(folder, 'cloud.json');
  rmSync(announcement, { force: true });
  const options = ['--port', String(port), '--data', data, '--announce', announcement, '--attached'];
  const child = spawn(process.execPath, ['--import', 'tsx', 'cloud/main.ts', ...options], { cwd: root });
  let output = '';
  child.stdout.on('data', (chunk) => {
    output += chunk;
  });
  child.stderr.on('data', (chunk) => {
    output += chunk;
  });
  while (!existsSync(announcement)) {
    if (child.exitCode !== null) throw new Error(output);
    await new Promise((resolve) => setTimeout(resolve, 20));
  }
  return { ...JSON.parse(readFileSync(announcement, 'utf8')), process: child };
}

async function end(child: ChildProcess, signal: NodeJS.Signals = 'SIGTERM'): Promise<void> {
  if (child.exitCode !== null) return;
  const ended = new Promise((resolve) => child.once('exit', resolve));
  child.kill(signal);
  await ended;
}

/** A local cloud of its own process, empty at the start: PGlite does not load inside Jest. */
export class TestCloud {
  private readonly devices: SupabaseClient[] = [];

  private constructor(
    private started: Started,
    private readonly folder: string,
    private readonly data: string,
  ) {}

  get url(): string {
    return this.started.url;
  }

  get anonKey(): string {
    return this.started.anonKey;
  }

  static async start(data = 'memory'): Promise<TestCloud> {
    const folder = mkdtempSync(join(tmpdir(), 'korvel-cloud-'));
    return new TestCloud(await startProcess(folder, data), folder, data);
  }

  /** Starts a cloud with a folder of its own, which can be copied and put back. */
  static async startOnDisk(): Promise<TestCloud> {
    const folder = mkdtempSync(join(tmpdir(), 'korvel-cloud-'));
    const data = join(folder, 'data');
    return new TestCloud(await startProcess(folder, data), folder, data);
  }

  private async whileDown(work: () => void): Promise<void> {
    await end(this.started.process);
    work();
    this.started = await startProcess(this.folder, this.data, Number(new URL(this.url).port));
  }

  /** Copies the database, as every hosted one is copied each night. */
  copy(): Promise<void> {
    return this.whileDown(() => cpSync(this.data, join(this.folder, 'copy'), { recursive: true }));
  }

  /** Puts the copy back, as after a disaster: whatever the cloud was sent since is gone. */
  putBack(): Promise<void> {
    return this.whileDown(() => {
      rmSync(this.data, { recursive: true });
      cpSync(join(this.folder, 'copy'), this.data, { recursive: true });
    });
  }

  async stop(signal?: NodeJS.Signals): Promise<void> {
    await closeSockets(this.devices);
    await end(this.started.process, signal);
    rmSync(this.folder, { recursive: true, force: true });
  }

  /** A device of its own, signed out. */
  device(key = this.anonKey): SupabaseClient {
    const device = createClient(this.url, key, {
      auth: { persistSession: false, autoRefreshToken: false, flowType: 'pkce' },
      realtime: { transport: WebSocket as never },
    });
    this.devices.push(device);
    return device;
  }

  private async control(method: string, path = '', body?: unknown) {
    const response = await fetch(`${this.started.controlUrl}${path}`, { method, body: JSON.stringify(body) });
    const answer = await response.json();
    if (!response.ok) throw Object.assign(new Error(answer.message), { code: answer.code });
    return answer;
  }

  set(switches: Partial<Switches>): Promise<void> {
    return this.control('PATCH', '', switches);
  }

  calm(): Promise<void> {
    return this.control('DELETE');
  }

  dropSockets(): Promise<void> {
    return this.control('POST', '/drop');
  }

  /** Sets the cloud's clock so many milliseconds ahead of the machine's. */
  setAhead(ahead: number): Promise<void> {
    return this.control('POST', '/clock', { ahead });
  }

  expireSessions(): Promise<void> {
    return this.control('POST', '/expire');
  }

  async mails(): Promise<Mail[]> {
    return (await this.control('GET')).mails;
  }

  /** The key that passes every policy, as an edge function holds it. */
  async serviceKey(): Promise<string> {
    return (await this.control('GET')).serviceKey;
  }

  /** Runs SQL above every policy, or in the name of a user. */
  sql<Row = Record<string, unknown>>(sql: string, userId?: string): Promise<Row[]> {
    return this.control('POST', '/sql', {
      sql,
      ...(userId && { claims: { role: 'authenticated', sub: userId } }),
    });
  }
}
