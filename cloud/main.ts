// npx tsx cloud/main.ts --port 54321 --data <folder>|memory [--announce <file>]
import { mkdirSync, renameSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { parseArgs } from 'node:util';
import { Database } from '@/cloud/database';
import { readSecret } from '@/cloud/keys';
import { startServer } from '@/cloud/server';

const { values } = parseArgs({
  options: {
    port: { type: 'string', default: '54321' },
    data: { type: 'string', default: 'memory' },
    announce: { type: 'string', default: join(__dirname, '..', '.cache', 'cloud.json') },
  },
});

async function main() {
  const folder = values.data === 'memory' ? null : values.data;
  const database = await Database.open(folder);
  const cloud = await startServer({ database, secret: readSecret(folder), port: Number(values.port) });

  const stop = async () => {
    await cloud.close();
    process.exit(0);
  };
  process.once('SIGINT', stop);
  process.once('SIGTERM', stop);

  mkdirSync(dirname(values.announce), { recursive: true });
  writeFileSync(`${values.announce}.new`, JSON.stringify({ url: cloud.url, anonKey: cloud.anonKey }));
  renameSync(`${values.announce}.new`, values.announce);
  console.log(`The local cloud runs at ${cloud.url}\nPublic key: ${cloud.anonKey}\nMail: ${cloud.url}/mail`);
}

main().catch((error) => {
  console.error(error instanceof Error ? error.message : error);
  process.exit(1);
});
