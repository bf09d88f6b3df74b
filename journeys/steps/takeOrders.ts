import type { Page } from 'playwright-core';
import type { Till } from '../servicesPage';

declare const till: Till;

/** Takes orders in the services' tab. The app's own tab uploads them when it next looks: at once, after a blink of the network. */
export async function takeOrders(services: Page, ids: string[]): Promise<void> {
  await services.evaluate((orders) => till.takeOrders(orders), ids);
  await services.context().setOffline(true);
  await services.context().setOffline(false);
}
