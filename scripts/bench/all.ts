import { chromium } from 'playwright-core';
import { report } from './compare';
import { farmComparisons } from './farm';
import { growthComparisons } from './growth';
import { listComparisons } from './lists';
import { newDeviceComparisons } from './newDevice';
import { pageComparisons } from './page';
import { startComparisons } from './start';
import { stockComparisons } from './stock';
import { storageComparisons } from './storage';
import { uploadComparisons } from './uploads';

// npm run bench [-- storage|growth|start|lists|farm|stock|uploads|device|page …]
const [browserPath, ...wanted] = process.argv.slice(2);

async function main() {
  const browser = await chromium.launch({ executablePath: browserPath });
  const groups = {
    storage: () => storageComparisons(browser),
    growth: () => growthComparisons(browser),
    start: () => startComparisons(browser),
    lists: listComparisons,
    farm: () => farmComparisons(browser),
    stock: () => stockComparisons(browser),
    uploads: () => uploadComparisons(browser),
    device: () => newDeviceComparisons(browser),
    page: () => pageComparisons(browser),
  };
  for (const [name, measure] of Object.entries(groups)) {
    if (wanted.length > 0 && !wanted.includes(name)) continue;
    const start = performance.now();
    report(await measure());
    console.log(`        ${name} took ${Math.round((performance.now() - start) / 1000)} s`);
  }
  await browser.close();
  process.exit();
}

main().catch((error) => {
  console.error(error);
  process.exit(1);
});
