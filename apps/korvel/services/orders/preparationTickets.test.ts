import type { NewItem } from '@/apps/korvel/offline/orders/addItems';
import { orders } from '@/apps/korvel/offline/orders/orderRecords';
import type { OrderLine } from '@/apps/korvel/offline/orders/records';
import { enterWorkplace } from '@/apps/korvel/services/session/workplace';
import { openOrder } from './changeOrder';
import { preparationTicketService as kitchen, preparationTicketsOf } from './preparationTickets';
import { verticalPosService } from './verticalPosService';

const branch = { businessId: 'shop', branchId: 'main' };
const dish = (id: string, station: string): NewItem<OrderLine> => ({
  ...{ id, station, catalogItemId: id, productId: id, name: id, quantity: 1, unitPrice: 100 },
  inventoryPolicy: 'none',
});

test('each station makes its part, says so once, and makes again what was recalled', async () => {
  await enterWorkplace({ userId: 'ana', ...branch, role: 'owner' });
  const head = { ...branch, kind: 'bill', vertical: 'resto', number: 'ORD-1' } as const;
  const { id: orderId } = await openOrder(head, () => ({
    lines: [dish('sisig', 'grill'), dish('lomi', 'grill'), dish('halo-halo', 'bar')],
  }));
  const ref = { ...branch, orderId };
  const tickets = async () => {
    const order = await orders.get(branch, orderId);
    return (order ? preparationTicketsOf(order) : []).map(({ station, status }) => `${station} ${status}`);
  };
  const statusOfOrder = async () => (await verticalPosService.getOrder(ref))?.servingStatus;
  await verticalPosService.sendToPreparation(ref);
  await verticalPosService.sendToPreparation(ref);
  expect(await tickets()).toEqual(['grill queued', 'bar queued']);

  const order = await orders.get(branch, orderId);
  const [grill = '', bar = ''] = (order ? preparationTicketsOf(order) : []).map(({ id }) => id);
  const first = await kitchen.acknowledgePreparationTicket({ ...ref, ticketId: grill });
  expect(first.receivedBy).toHaveLength(1);
  expect(await kitchen.acknowledgePreparationTicket({ ...ref, ticketId: grill })).toEqual(first);
  await kitchen.republishToPreparation(ref);
  expect(
    (await kitchen.updatePreparationTicket({ ...ref, ticketId: grill, status: 'ready' })).receivedBy,
  ).toEqual([]);
  expect([await tickets(), await statusOfOrder()]).toEqual([['grill ready', 'bar queued'], 'queued']);

  await kitchen.updatePreparationTicket({ ...ref, ticketId: grill, status: 'preparing' });
  await kitchen.updatePreparationTicket({ ...ref, ticketId: grill, status: 'completed' });
  const recall = { ...ref, ticketId: grill, lineIds: ['sisig'] };
  await kitchen.recallPreparationTicketItems(recall);
  expect(await tickets()).toEqual(['grill completed', 'bar queued', 'grill queued']);
  await expect(kitchen.recallPreparationTicketItems(recall)).rejects.toThrow('already been recalled');

  await verticalPosService.cancelOrderLine({ ...ref, lineId: 'halo-halo', reason: 'No ice' });
  expect(await tickets()).toEqual(['grill completed', 'bar cancelled', 'grill queued']);
  const restart = kitchen.updatePreparationTicket({ ...ref, ticketId: bar, status: 'queued' });
  await expect(restart).rejects.toThrow('can only be archived');
});
