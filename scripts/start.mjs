// npm start: the app in the browser, with a cloud of its own behind it.
import { join } from 'node:path';
import { isEnding, stopChildren, stopOnSignals } from './lib/children.mjs';
import { startCloud } from './lib/localCloud.mjs';
import {
  cacheFolder,
  exitPlainly,
  installWhatIsMissing,
  readPort,
  requireFreePort,
  requireNode,
  requireWriteAccess,
} from './lib/machine.mjs';
import { buildWeb } from './lib/webBuild.mjs';
import { serveWeb } from './lib/webServer.mjs';

/** The devices of a shop go on together without it: each browser profile is one, and what they tell each other still arrives. */
function offerToCutTheInternet(controlUrl) {
  // Only a terminal has a raw mode; with piped input the offer is left out.
  if (!process.stdin.isTTY) return;
  let offline = false;
  process.stdin.setRawMode(true).setEncoding('utf8');
  process.stdin.on('data', async (key) => {
    // In raw mode Ctrl-C arrives as a character and no longer as a signal, so the signal is sent
    // by hand.
    if (key === '\u0003') process.kill(process.pid, 'SIGINT');
    if (key !== 'i') return;
    offline = !offline;
    await fetch(controlUrl, { method: 'PATCH', body: JSON.stringify({ offline }) });
    console.log(offline ? 'The internet is cut. Press i to bring it back.' : 'The internet is back.');
  });
  console.log('Press i to cut the internet, and see several browsers of one shop go on together.');
}

try {
  requireNode();
  requireWriteAccess();
  const port = readPort('PORT', 8080);
  const cloudPort = readPort('CLOUD_PORT', 54321);
  // The hint names a port to try instead: 8081 for 8080, but 8080 for 80, as the neighbours of a
  // port below 1024 may need special rights too.
  await requireFreePort(port, 'the app', `PORT=${port < 1024 ? 8080 : port + 1} npm start`);
  await requireFreePort(cloudPort, 'the local cloud', `CLOUD_PORT=${cloudPort + 1} npm start`);
  stopOnSignals();
  await installWhatIsMissing();
  console.log('Preparing the app …');
  const [cloud, folder] = await Promise.all([
    startCloud({ port: cloudPort, data: join(cacheFolder, 'cloud-data') }),
    buildWeb(),
  ]);
  // This has to wait for the cloud, whose address and key go into the page as it is served and not
  // into the build.
  await serveWeb({ folder, port, settings: { supabaseUrl: cloud.url, supabaseKey: cloud.anonKey } });
  console.log(
    `\nKorvel is ready: open http://localhost:${port}\nPress Ctrl-C to stop. What you enter is kept.`,
  );
  offerToCutTheInternet(cloud.controlUrl);
  // The script rests here while the cloud runs. If the cloud ends while isEnding() is false, that
  // counts as a failure, and its output is shown.
  await cloud.process.exited;
  if (!isEnding()) exitPlainly(`The local cloud stopped:\n${cloud.process.output()}`);
} catch (error) {
  await stopChildren();
  exitPlainly(error);
}
