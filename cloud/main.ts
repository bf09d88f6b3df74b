// npx tsx cloud/main.ts --port 54321|0 --data <folder>|memory [--announce <file>] [--attached]
import { randomBytes } from 'node:crypto';
import { mkdirSync, renameSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { parseArgs } from 'node:util';
import { Database } from '@/cloud/database';
import { DataFolder } from '@/cloud/dataFolder';
import { startServer } from '@/cloud/server';

const { values } = parseArgs({
  options: {
    port: { type: 'string', default: '54321' },
    data: { type: 'string', default: 'memory' },
    announce: { type: 'string', default: join(__dirname, '..', '.cache', 'cloud.json') },
    /** Ends with the program that started it, also with one that had no time to say so. */
    attached: { type: 'boolean', default: false },
  },
});

/** A database server clears away what was deleted by itself; the one inside this process has to be told. */
function keepSmall(database: Database): void {
  const vacuum = () => database.run('vacuum').catch((error) => console.warn('Clearing up failed:', error));
  void vacuum();
  setInterval(vacuum, 3_600_000).unref();
}

async function main() {
  const folder = values.data === 'memory' ? null : DataFolder.open(values.data);
  const database = await Database.open(folder?.database ?? null);
  const cloud = await startServer({
    database,
    secret: folder?.secret ?? randomBytes(32).toString('hex'),
    port: Number(values.port),
  });

  const stop = async () => {
    await cloud.close();
    folder?.close();
    process.exit(0);
  };
  process.once('SIGINT', stop);
  process.once('SIGTERM', stop);
  if (values.attached) process.stdin.once('close', stop).resume();

  const { url, anonKey, controlUrl } = cloud;
  mkdirSync(dirname(values.announce), { recursive: true });
  writeFileSync(`${values.announce}.new`, JSON.stringify({ url, anonKey, controlUrl }));
  renameSync(`${values.announce}.new`, values.announce);
  if (folder) keepSmall(database);
  console.log(
    `The local cloud runs at ${url}\nPublic key: ${anonKey}\nMail: ${url}/mail\nSwitches: ${controlUrl}`,
  );
}

main().catch((error) => {
  console.error(error instanceof Error ? error.message : error);
  process.exit(1);
});
