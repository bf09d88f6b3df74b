// npm run dev: hot reload for those who work on the app, with the local cloud behind it.
import { join } from 'node:path';
import { stopChildren, stopOnSignals } from './lib/children.mjs';
import { startCloud } from './lib/localCloud.mjs';
import {
  bin,
  cacheFolder,
  exitPlainly,
  installWhatIsMissing,
  readPort,
  requireFreePort,
  requireNode,
  requireWriteAccess,
  run,
} from './lib/machine.mjs';

try {
  requireNode();
  requireWriteAccess();
  const port = readPort('PORT', 8081);
  const cloudPort = readPort('CLOUD_PORT', 54321);
  // Where 8081 is in use, the message proposes PORT=8082. The check remembers each port, so naming
  // one number for both purposes fails at the second call.
  await requireFreePort(port, 'the bundler', `PORT=${port + 1} npm run dev`);
  await requireFreePort(cloudPort, 'the local cloud', `CLOUD_PORT=${cloudPort + 1} npm run dev`);
  stopOnSignals();
  await installWhatIsMissing();
  // Has to answer before the bundler starts, which gets the cloud's address and key through its
  // environment.
  const cloud = await startCloud({ port: cloudPort, data: join(cacheFolder, 'cloud-data'), quiet: false });
  await run(process.execPath, [bin('expo/bin/cli'), 'start', '--web', '--port', String(port)], {
    env: {
      ...process.env,
      BROWSER: 'none',
      EXPO_PUBLIC_SUPABASE_URL: cloud.url,
      EXPO_PUBLIC_SUPABASE_KEY: cloud.anonKey,
    },
  });
  // Reached once the bundler has ended; the cloud would otherwise run on.
  await stopChildren();
} catch (error) {
  // Comes first because exitPlainly ends the process.
  await stopChildren();
  exitPlainly(error);
}
