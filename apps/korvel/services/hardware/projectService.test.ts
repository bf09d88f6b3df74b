/*
 * Checks the search for projects: the exact name first, then the newest, five at most.
 */
import { enterWorkplace } from '@/apps/korvel/services/session/workplace';
import { projectService } from './projectService';

const branch = { businessId: 'shop', branchId: 'main' };

test('finds the job that is named exactly also when many newer ones are called like it, and jobs by their customer', async () => {
  await enterWorkplace({ ...branch, userId: 'ana', role: 'cashier' });
  await projectService.create({ ...branch, name: 'House', customerName: 'Aling Peña' });
  // Seven projects now exist, and the one called just "House" is the oldest.
  for (const number of [1, 2, 3, 4, 5, 6]) {
    await projectService.create({ ...branch, name: `House ${number}` });
  }
  const find = async (text: string) => (await projectService.find(branch, text)).map(({ name }) => name);
  expect(await find('')).toEqual(['House 6', 'House 5', 'House 4', 'House 3', 'House 2']);
  // By date alone "House" would fall outside the five; the exact match puts it first and pushes
  // out "House 2".
  expect(await find(' house ')).toEqual(['House', 'House 6', 'House 5', 'House 4', 'House 3']);
  // This matches the customer, Peña, without the accent.
  expect(await find('pena')).toEqual(['House']);
  expect(await find('garage')).toEqual([]);
});
