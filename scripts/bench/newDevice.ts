/*
 * Builds the web app once and opens two businesses on it, each with a test cloud and a server of
 * its own, filled by SQL before any device signs in. Fresh browser contexts then play the new
 * device. One comparison times the first product at the till, small shop against large. The other
 * stays with the large shop and sets bringing its goods into the app against fetching the same
 * pages without it.
 */
import type { SupabaseClient } from '@supabase/supabase-js';
import type { Browser, Page, Request } from 'playwright-core';
import { openShop } from '../../cloud/testing/openShop';
import { TestCloud } from '../../cloud/testing/testCloud';
import { englishPhone } from '../../journeys/steps/screens';
import { signInAsOwner } from '../../journeys/steps/signIn';
import { buildWeb } from '../lib/webBuild.mjs';
import { serveWeb } from '../lib/webServer.mjs';
import { type Comparison, compare } from './compare';

// Somebody signs in to a shop of years on a device that has never seen it, against one that opened last week.

const account = { email: 'nena@tindahan.example', password: 'one of many shelves' };
const LARGE = { products: 20_000, sales: 100_000 };
const SMALL = { products: 100, sales: 100 };
const MOST_AT_ONCE = 10_000;

/**
 * The stock rows are selected from the products, so the products have to be there first. The sales
 * name no product of the table and don't depend on either.
 */
async function fill(
  cloud: TestCloud,
  businessId: string,
  branchId: string,
  { products, sales }: typeof LARGE,
) {
  const place = `'${businessId}'::uuid, '${branchId}'::uuid`;
  // Splits a count into statements of at most 10,000 rows, both ends included: 20,000 gives 1 to
  // 10,000 and 10,001 to 20,000, while 100 gives the single range 1 to 100.
  const insertAll = async (count: number, statement: (numbers: string) => string) => {
    for (let from = 1; from <= count; from += MOST_AT_ONCE) {
      const numbers = `generate_series(${from}, ${Math.min(count, from + MOST_AT_ONCE - 1)}) n`;
      await cloud.sql(statement(numbers));
    }
  };
  await insertAll(
    products,
    (
      numbers,
    ) => `insert into public.korvel_products (business_id, branch_id, id, name, unit, selling_price, barcode)
      select ${place}, gen_random_uuid(), 'Corned beef ' || n, 'pc', 25, (4800000000000 + n * 17)::text from ${numbers}`,
  );
  await cloud.sql(`insert into public.korvel_inventory (business_id, branch_id, local_id, product_id, current_stock, peak_stock, entered_at)
    select business_id, branch_id, id || ':base', id, 40, 40, now() from public.korvel_products
    on conflict do nothing`);
  // One line is 2 at 25, so 50. A sale carries three of them, which makes the 150 of its total and
  // its payment.
  const line = `jsonb_build_object('id', '1', 'catalogItemId', 'beef', 'productId', 'beef', 'name', 'Corned beef',
    'price', 25, 'qty', 2, 'lineTotal', 50)`;
  // Sales lie five minutes apart and the last one is at now: with 100,000 the first is about 347
  // days old, with 100 a little over eight hours.
  await insertAll(
    sales,
    (
      numbers,
    ) => `insert into public.korvel_transactions (business_id, branch_id, local_id, receipt_number, subtotal, total,
        payment_method, items, record_payload, idempotency_key, completed_at, sold_at, device_id)
      select ${place}, gen_random_uuid(), 'RCP-' || n, 150, 150, 'cash', jsonb_build_array(${line}, ${line}, ${line}),
        jsonb_build_object('transactionNumber', 'TX-' || n, 'payments',
          jsonb_build_array(jsonb_build_object('method', 'cash', 'amount', 150, 'status', 'confirmed'))),
        'settle:' || n, made, made, 'device'
      from (select n, now() - (${sales} - n) * interval '5 minutes' as made from ${numbers}) sold`,
  );
}

const GOODS = ['catalog', 'inventory'];

/** Resolves when the device has begun to ask for these datasets, or for any that comes after them. */
const isAskedFor = (page: Page, isWanted: (dataset: string) => boolean): Promise<Request> =>
  page.waitForRequest(
    (request) =>
      request.url().includes('business_module_bootstrap_snapshot') &&
      isWanted(request.postDataJSON().p_dataset),
    { timeout: 300_000 },
  );

/** How many milliseconds a new device takes to bring and to store all that the shop sells. */
async function bringGoods(browser: Browser, url: string): Promise<number> {
  const context = await browser.newContext({ ...englishPhone, serviceWorkers: 'block' });
  const page = await context.newPage();
  await page.goto(`${url}/korvel/login`);
  // Both waits are set up before signing in, because they see only requests made from then on. The
  // clock runs from the first request for goods to the first for a dataset that is neither goods
  // nor workspace. If that one came before the goods, the span would be next to nothing.
  const others = isAskedFor(page, (dataset) => dataset !== 'workspace' && !GOODS.includes(dataset));
  const goods = isAskedFor(page, (dataset) => GOODS.includes(dataset));
  await signInAsOwner(page, account);
  await goods;
  const start = performance.now();
  await others;
  const took = performance.now() - start;
  await context.close();
  return took;
}

/** The same pages, with nobody who stores them. */
async function askForGoods(device: SupabaseClient, p_business_id: string, p_branch_id: string) {
  const readAll = async (p_dataset: string) => {
    // Each answer gives the cursor for the next question, starting from an empty one, until
    // hasMore is false. With full pages of 1000, 20,000 products take 20 questions. A failed one
    // throws, so it can't pass for a quick round.
    for (let [p_after, hasMore] = ['', true]; hasMore; ) {
      const scope = { p_business_id, p_branch_id, p_module: 'retail', p_dataset };
      const page = { ...scope, p_after, p_limit: 1000 };
      const { data } = await device.rpc('business_module_bootstrap_snapshot', page).throwOnError();
      [p_after, hasMore] = [data.nextCursor, data.hasMore];
    }
  };
  await Promise.all(GOODS.map(readAll));
}

/** Signs in and goes to the till. Answers how many milliseconds the first product took. */
async function openTill(browser: Browser, url: string): Promise<number> {
  const context = await browser.newContext({ ...englishPhone, serviceWorkers: 'block' });
  const page = await context.newPage();
  await page.goto(`${url}/korvel/login`);
  await page.getByRole('textbox', { name: 'Email' }).waitFor();
  // The clock starts once the form stands there, so loading the login page isn't counted but
  // signing in is.
  const start = performance.now();
  await signInAsOwner(page, account);
  // pushState changes the address without firing popstate, so the event is sent by hand for the
  // router to follow. Loading the address in full would start the app again within the measured
  // time.
  await page.evaluate(() => {
    history.pushState(null, '', '/korvel/pos');
    dispatchEvent(new PopStateEvent('popstate'));
  });
  const product = page.getByText(/Corned beef \d+/).first();
  const invitation = page.getByText('Add your first product').first();
  // Waits for whichever comes first, a product or the invitation. Without the invitation, a till
  // that takes the shop for empty would end in a bare timeout after two minutes.
  await product.or(invitation).first().waitFor({ timeout: 120_000 });
  if (await invitation.isVisible()) throw new Error('Somebody is asked to enter what the shop already has.');
  const took = performance.now() - start;
  await context.close();
  return took;
}

async function openBusiness(browser: Browser, folder: string, size: typeof LARGE) {
  const cloud = await TestCloud.start();
  const { device, business, branch } = await openShop(cloud, 'Tindahan ni Nena', 'retail');
  // The owner gets the fixed account, with which openTill and bringGoods sign in from each new
  // context.
  const { error } = await device.auth.updateUser(account);
  if (error) throw error;
  await fill(cloud, business, branch, size);
  const served = await serveWeb({ folder, settings: { supabaseUrl: cloud.url, supabaseKey: cloud.anonKey } });
  return {
    open: () => openTill(browser, served.url),
    bringGoods: () => bringGoods(browser, served.url),
    askForGoods: () => askForGoods(device, business, branch),
    async end() {
      served.close();
      await cloud.stop();
    },
  };
}

export async function newDeviceComparisons(browser: Browser): Promise<Comparison[]> {
  const folder = await buildWeb();
  const small = await openBusiness(browser, folder, SMALL);
  const large = await openBusiness(browser, folder, LARGE);
  try {
    const name = `The first product on a new device, of ${LARGE.products} with ${LARGE.sales} sales, against ${SMALL.products}`;
    const { askForGoods: plain, bringGoods: ours } = large;
    return [
      await compare(name, { limit: 1.5, rounds: 5, plain: small.open, ours: large.open }),
      await compare(`All ${LARGE.products} products on a new device, against the pages that bring them`, {
        limit: 2,
        rounds: 3,
        plain,
        ours,
      }),
    ];
  } finally {
    await small.end();
    await large.end();
  }
}
