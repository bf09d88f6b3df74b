// npm run look -- <route> [--role cashier] [--vertical cafe] [--language fil] [--size phone|tablet] [--full]
//   [--press "Test print" …] [--printer 58mm|80mm]
// Writes pictures of a screen, drawn from a seeded workspace, into .cache/look: after the buttons of these names were
// pressed, and with the paper of a printer beside it.
import { mkdirSync } from 'node:fs';
import { join, relative } from 'node:path';
import { parseArgs } from 'node:util';
import {
  cacheFolder,
  exitPlainly,
  findBrowser,
  installWhatIsMissing,
  PlainError,
  requireNode,
  root,
} from './lib/machine.mjs';

/**
 * The keys are the words that --size takes, and they end the name of each picture. With the scale
 * of 1.5 set below, the phone's 390 by 844 give a picture of 585 by 1266 pixels.
 */
const sizes = {
  phone: { width: 390, height: 844, touch: true },
  // The narrowest that is held on its side: what has room there has it on all.
  tablet: { width: 1024, height: 768, touch: true },
};

/** A picture of a busy machine's spinner shows nothing. */
async function isDrawn(page, wait) {
  // The pause comes first: a spinner that has not appeared yet counts as hidden, and the wait
  // below would pass at once.
  await page.waitForTimeout(wait);
  const spinner = page.getByRole('progressbar', { name: /^(Loading|Sandali lang)/ }).first();
  // Running out of time is only reported; the picture is taken all the same.
  await spinner
    .waitFor({ state: 'hidden', timeout: 20_000 })
    .catch(() => console.error('It still loads after 20 seconds.'));
}

/**
 * Whichever way the app is found, the caller gets an address and a close(). For a server that
 * already ran, close() does nothing, since this run did not start it.
 */
async function openApp() {
  const dev = process.env.LOOK_URL ?? 'http://localhost:8081';
  // A refused connection, two seconds of silence and a status outside 200 to 299 all count as not
  // running.
  const running = await fetch(dev, { signal: AbortSignal.timeout(2000) }).then(
    (answer) => answer.ok,
    () => false,
  );
  if (running) return { url: dev, close() {} };
  const { buildWeb } = await import('./lib/webBuild.mjs');
  const { serveWeb } = await import('./lib/webServer.mjs');
  // Without a port, serveWeb takes any free one, so this server does not collide with another.
  return serveWeb({ folder: await buildWeb({ development: true }) });
}

try {
  requireNode();
  // Sizes named on the command line replace the default pair instead of adding to it. `fresh`
  // leaves out the seeding, and `wait` is the pause in milliseconds before each look for a
  // spinner.
  const { values, positionals } = parseArgs({
    allowPositionals: true,
    options: {
      role: { type: 'string', default: 'owner' },
      vertical: { type: 'string', default: 'retail' },
      language: { type: 'string', default: 'en' },
      size: { type: 'string', multiple: true, default: ['phone', 'tablet'] },
      full: { type: 'boolean', default: false },
      fresh: { type: 'boolean', default: false },
      wait: { type: 'string', default: '1200' },
      press: { type: 'string', multiple: true, default: [] },
      printer: { type: 'string' },
    },
  });
  const route = positionals[0];
  // The route is put straight behind the address, so without its slash it would run into the port.
  if (!route?.startsWith('/')) {
    throw new PlainError(
      'Name a route, for example: npm run look -- /korvel/dashboard --role cashier --vertical cafe --language fil',
    );
  }
  await installWhatIsMissing();
  // Loaded here and not at the top, because a static import is resolved before any line of this
  // script runs, and so before the step above.
  const { chromium } = await import('playwright-core');
  const app = await openApp();
  const browser = await chromium.launch({ executablePath: findBrowser() });
  const folder = join(cacheFolder, 'look');
  mkdirSync(folder, { recursive: true });
  for (const size of values.size) {
    const shape = sizes[size];
    if (!shape) throw new PlainError(`"${size}" is no size; there are: ${Object.keys(sizes).join(', ')}.`);
    // Each size gets a context of its own, with empty storage, and is therefore seeded anew.
    const context = await browser.newContext({
      viewport: { width: shape.width, height: shape.height },
      deviceScaleFactor: 1.5,
      hasTouch: shape.touch,
      locale: 'en-PH',
      timezoneId: 'Asia/Manila',
    });
    // Neither an edit nor a missing development server may load the page anew before its picture is taken.
    await context.routeWebSocket(/\/(hot|message)$/, () => {});
    // This runs in every new document before the page's own scripts, so the app finds the name set
    // to null from its start. The call after the picture passes over a null.
    if (values.printer) await context.addInitScript(() => Object.assign(globalThis, { __korvelPaper: null }));
    const page = await context.newPage();
    page.on('pageerror', (error) => console.error(`[page error] ${error.message}`));
    page.on(
      'console',
      (line) => line.type() === 'error' && console.error(`[console] ${line.text().slice(0, 400)}`),
    );
    if (!values.fresh) {
      const seed = new URLSearchParams({
        role: values.role,
        vertical: values.vertical,
        language: values.language,
      });
      // Seeding uses the same page and address as the route, so what the browser stores for it is
      // still there afterwards. Leaving before the mark appears could cut the seeding short.
      await page.goto(`${app.url}/dev-seed?${seed}`);
      await page.getByTestId('seeded').waitFor({ timeout: 60_000 });
    }
    await page.goto(`${app.url}${route}`, { waitUntil: 'load' });
    // This passes at once if there is no such element. Unlike the wait for a spinner, running out
    // of time here ends the run.
    await page.locator('#opening').waitFor({ state: 'detached', timeout: 60_000 });
    await isDrawn(page, Number(values.wait));
    for (const label of values.press) {
      // As a button's name, part of the label in any case will do; as plain text it must match
      // whole. The first match in the page is clicked.
      await page
        .getByRole('button', { name: label })
        .or(page.getByText(label, { exact: true }))
        .first()
        .click();
      await isDrawn(page, Number(values.wait));
    }
    // For example, /korvel/dashboard becomes korvel-dashboard-cashier-cafe-fil-phone.png, and a
    // bare / becomes index-…. A second run with the same choices overwrites the picture.
    const name = `${route.replace(/[^a-z0-9]+/gi, '-').replace(/^-|-$/g, '') || 'index'}-${values.role}-${values.vertical}-${values.language}-${size}.png`;
    await page.screenshot({ path: join(folder, name), fullPage: values.full });
    console.log(relative(root, join(folder, name)));
    // Anything but 80mm counts as the narrow paper of 32 columns.
    const columns = values.printer === '80mm' ? 48 : 32;
    const paper = await page.evaluate((width) => globalThis.__korvelPaper?.(width), columns);
    if (paper) {
      const sheet = await context.newPage();
      await sheet.setContent(`<body style="margin:0;width:max-content">${paper}</body>`);
      // The locator must match exactly one svg, or Playwright refuses to choose.
      await sheet.locator('svg').screenshot({ path: join(folder, name.replace('.png', '-paper.png')) });
      console.log(relative(root, join(folder, name.replace('.png', '-paper.png'))));
    }
    const missing = await page.evaluate(() => globalThis.__korvelUntranslated?.() ?? []);
    if (values.language === 'fil' && missing.length) console.log(`No Filipino form: ${missing.join(' | ')}`);
    await context.close();
  }
  await browser.close();
  app.close();
  process.exit(0);
} catch (error) {
  exitPlainly(error);
}
