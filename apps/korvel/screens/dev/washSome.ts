/*
 * Receives a chosen number of laundry bags and moves them on so that they spread over the stages.
 * Each bag is received first, which gives the order id, and is then advanced one stage at a time.
 * Nothing happens while the branch still has open tickets.
 */
import { LAUNDRY_STAGES } from '@/apps/korvel/offline/orders/laundryStages';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { listLaundryServices } from '@/apps/korvel/services/laundry/laundryServiceList';
import { laundryTickets } from '@/apps/korvel/services/laundry/laundryTickets';
import { newUuid } from '@/platform/values/newUuid';

const NAMES = ['Ate Luz', 'Kuya Boyet', 'Maricel Reyes', 'Jun-jun D.C.', 'Hotel Azul', 'Liza Manalo'];
const MORE = ['Aling Peña', 'Mang Ramon', 'Arjun Lim', 'Sofia Cruz', 'Kuya Jun', 'Nena Flores', 'Carlo Diaz'];

/** Bags at every stage, one of them late, and one that went home unpaid. */
export async function washSome(branch: BranchScope, count: number): Promise<void> {
  if ((await laundryTickets.listOpen(branch)).length > 0) return;
  // Services without a price are left out, as a bag of them would cost nothing.
  const services = (await listLaundryServices(branch)).filter(({ unitPrice }) => unitPrice > 0);
  const names = [...NAMES, ...MORE];
  for (let index = 0; index < count; index += 1) {
    // With no priced service the remainder is NaN, the lookup gives undefined, and the run ends
    // before the first bag.
    const service = services[index % services.length];
    if (!service) return;
    // After thirteen bags the names come round again with the index behind them, so index 13 is
    // the first name followed by 13. Index 3 was promised for an hour ago; the others are due in 2
    // to 31 hours.
    const { id: orderId } = await laundryTickets.receive({
      ...branch,
      id: newUuid(),
      isRush: index % 9 === 4,
      instructions: index % 3 === 1 ? 'No bleach' : undefined,
      customerName: `${names[index % names.length]}${index < names.length ? '' : ` ${index}`}`,
      customerPhone: `0917 555 ${1000 + index}`,
      services: [{ service, quantity: 2 + (index % 7) }],
      promisedAt: new Date(Date.now() + (index === 3 ? -1 : 2 + (index % 30)) * 3_600_000).toISOString(),
    });
    // The last two bags stay at the first stage, whatever their index says.
    const last = count - index > 2 ? index % LAUNDRY_STAGES.length : 0;
    // Starts at 1 because a received bag already stands at stage 0. A last of 2 makes two moves,
    // and 0 makes none.
    for (const stage of LAUNDRY_STAGES.slice(1, last + 1)) {
      await laundryTickets.advance({ ...branch, orderId, stage });
    }
  }
}
