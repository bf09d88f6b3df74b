import assert from 'node:assert/strict';
import type { Fault, Switches } from '../../cloud/control';
import type { StoryContext } from '../story';

export type { Fault };

interface Mail {
  to: string;
  subject: string;
  code?: string;
  link?: string;
}

/** Changes and reads the story's cloud from outside: its faults, its mails and what it holds. */
export function cloudSwitches(cloud: StoryContext['cloud']) {
  assert(cloud);
  const { controlUrl } = cloud;
  async function ask<T>(method: string, path = '', body?: object): Promise<T> {
    const answer = await fetch(`${controlUrl}${path}`, { method, body: body && JSON.stringify(body) });
    const found = (await answer.json()) as T;
    assert(answer.ok, JSON.stringify(found));
    return found;
  }
  return {
    set: (change: Partial<Switches>) => ask('PATCH', '', change),
    calm: () => ask('DELETE'),
    dropConnections: () => ask('POST', '/drop'),
    endSessions: () => ask('POST', '/expire'),
    mails: async () => (await ask<{ mails: Mail[] }>('GET')).mails,
    sql: <T = Record<string, unknown>>(sql: string) => ask<T[]>('POST', '/sql', { sql }),
  };
}

export type CloudSwitches = ReturnType<typeof cloudSwitches>;
