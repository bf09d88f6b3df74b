import { unitOfDevice } from '@/apps/korvel/offline/devices/posUnit';
import { mutationAuditService } from '@/apps/korvel/services/audit/mutationAuditService';
import { enterWorkplace } from '@/apps/korvel/services/session/workplace';
import { takeOverTerminal } from './terminalTransfer';

const branch = { businessId: 'shop', branchId: 'main' };
const transfer = { ...branch, unit: { id: 'counter-2', name: 'Counter 2' }, isForced: false };

test('a counter is taken over with its entry in the trail, or not at all', async () => {
  await enterWorkplace({ ...branch, userId: 'nena', role: 'owner' });
  const before = await unitOfDevice('main');
  jest.spyOn(mutationAuditService, 'record').mockRejectedValueOnce(new Error('The device is full.'));
  await expect(takeOverTerminal(transfer)).rejects.toThrow('full');
  expect(await unitOfDevice('main')).toBe(before);

  await takeOverTerminal(transfer);
  expect(await unitOfDevice('main')).toBe('counter-2');
  // In the owner's other branch it is a counter by itself.
  expect(await unitOfDevice('annex')).toBe(before);
  const { rows } = await mutationAuditService.pageLocal({ ...branch, limit: 9 });
  expect(rows.map(({ eventType }) => eventType)).toEqual(['pos.terminal_transfer']);
});
