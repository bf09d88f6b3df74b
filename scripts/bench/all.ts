import { chromium } from 'playwright-core';
import { report } from './compare';
import { growthComparisons } from './growth';
import { pageComparisons } from './page';
import { stockComparisons } from './stock';
import { storageComparisons } from './storage';
import { uploadComparisons } from './uploads';

// npm run bench [-- storage|growth|stock|uploads|page …]
const [browserPath, ...wanted] = process.argv.slice(2);

async function main() {
  const browser = await chromium.launch({ executablePath: browserPath });
  const groups = {
    storage: () => storageComparisons(browser),
    growth: () => growthComparisons(browser),
    stock: () => stockComparisons(browser),
    uploads: () => uploadComparisons(browser),
    page: () => pageComparisons(browser),
  };
  for (const [name, measure] of Object.entries(groups)) {
    if (wanted.length === 0 || wanted.includes(name)) report(await measure());
  }
  await browser.close();
  process.exit();
}

main().catch((error) => {
  console.error(error);
  process.exit(1);
});
