import { creditTransactions } from '@/apps/korvel/offline/customers/creditLedger';
import type { CreditTransaction } from '@/apps/korvel/offline/customers/types';
import {
  deleteQueuedFiles,
  keepReceiptProof,
  queueExpiredProofs,
} from '@/apps/korvel/services/printing/receiptProof';
import { receiptService } from '@/apps/korvel/services/printing/receiptService';
import { enterWorkplace } from '@/apps/korvel/services/session/workplace';
import { buildKorvelFilePath, type FileInput, fileService } from './fileService';

const scope = { businessId: 'b1', branchId: 'main' };
const photo: FileInput = {
  ...scope,
  ownerType: 'product',
  ownerId: 'p1',
  folderKey: 'products',
  fileName: 'adobo.jpg',
  metadata: { source: 'picker', path: 'elsewhere' },
};

test.each([
  ['Iced Tea 1.5L (promo).jpg', 'Iced-Tea-1.5L-promo-.jpg'],
  ['Piña Colada.png', 'Pi-a-Colada.png'],
  ['   ', 'file'],
  ['--logo--.png', 'logo--.png'],
])('"%s" lies in the drive as %s', (name, stored) => {
  expect(buildKorvelFilePath('products', name)).toBe(`korvel/products/${stored}`);
});

test('a replaced file leaves its owner, and waits for somebody to confirm that it goes', async () => {
  const first = await fileService.queueUpload({ file: photo, uploadWhenConfigured: true });
  expect(first).toMatchObject({
    uploadStatus: 'queued',
    metadata: { source: 'picker', path: 'korvel/products/adobo.jpg' },
  });
  const second = await fileService.replaceFile({ currentFileId: first.id, replacement: photo });
  expect(await fileService.listFilesForOwner('b1', 'product', 'p1')).toEqual([second]);
  const { records } = await fileService.listCleanupQueue('b1');
  expect(records).toMatchObject([
    { fileId: first.id, reason: 'replaced', status: 'queued', details: { replacedByFileId: second.id } },
  ]);
});

test('receipts are listed by branch and found by number, with their reprints and the photo of the paper', async () => {
  const create = (receiptNumber: string, branchId = 'main') =>
    receiptService.createReceiptMetadata({ ...scope, branchId, receiptNumber, transactionId: receiptNumber });
  jest.useFakeTimers({ now: new Date('2025-03-01T10:00:00Z'), doNotFake: ['setTimeout', 'nextTick'] });
  const first = await create('OR-1');
  jest.setSystemTime(new Date('2025-03-01T10:05:00Z'));
  await create('OR-2');
  await create('OR-3', 'market');
  const numbers = async (search?: string) =>
    (await receiptService.listReceipts('b1', 'main', { search })).records.map((one) => one.receiptNumber);
  expect(await numbers()).toEqual(['OR-2', 'OR-1']);
  expect(await numbers('#or-1 ')).toEqual(['OR-1']);

  await receiptService.recordReprint(scope, first.id, { reason: 'Jam' });
  await receiptService.recordReprint(scope, first.id, { reason: 'Lost' });
  await enterWorkplace({ userId: 'nena', ...scope, branchId: 'main', role: 'cashier' });
  const { proofMetadata } = await keepReceiptProof(first, 'blurred.jpg');
  // Taken from the same list: it does not know of the other yet.
  await keepReceiptProof(first, 'sharp.jpg');
  expect(await receiptService.getReceipt(scope, first.id)).toMatchObject({
    reprintMetadata: [{ reason: 'Lost' }, { reason: 'Jam' }],
    proofMetadata: { expiresAt: '2025-03-08T10:05:00.000Z', file: { localUri: 'sharp.jpg' } },
  });
  const { records: unwanted } = await fileService.listCleanupQueue('b1', { search: 'replaced' });
  expect(unwanted.map(({ fileId }) => fileId)).toContain(proofMetadata.file?.id);
  await expect(receiptService.recordReprint(scope, 'nobody')).rejects.toThrow(
    'Receipt metadata was not found.',
  );
});

test('the photo of a paid receipt goes when its days are over and somebody says so; what is still owed keeps its own', async () => {
  const place = { businessId: 'b2', branchId: 'main' };
  await enterWorkplace({ userId: 'nena', ...place, role: 'owner' });
  jest.useFakeTimers({ now: new Date('2025-03-01T10:00:00Z'), doNotFake: ['setTimeout', 'nextTick'] });
  const sign = async (transactionId: string) => {
    const receipt = await receiptService.createReceiptMetadata({
      ...place,
      transactionId,
      receiptNumber: transactionId,
    });
    return keepReceiptProof(receipt, `data:${transactionId}`);
  };
  const [paid, owed] = [await sign('paid'), await sign('owed')];
  const line = {
    ...place,
    creditAccountId: 'ben',
    customerId: 'ben',
    createdAt: '2025-03-01',
    updatedAt: '',
  };
  const enter = (id: string, type: 'charge' | 'payment', amount: number) =>
    creditTransactions.save([{ ...line, id, type, amount, sourceId: id } as CreditTransaction]);
  await enter('owed', 'charge', 100);
  await enter('some', 'payment', 60);
  const waiting = async () => {
    await queueExpiredProofs('b2');
    return (await fileService.listCleanupQueue('b2')).records.map(({ fileId, status }) => [fileId, status]);
  };
  const [paidFile, owedFile] = [paid, owed].map(({ proofMetadata }) => proofMetadata.file?.id);
  expect(await waiting()).toEqual([]);
  jest.setSystemTime(new Date('2025-03-08T10:01:00Z'));
  expect(await waiting()).toEqual([[paidFile, 'queued']]);
  await deleteQueuedFiles('b2');
  expect(await waiting()).toEqual([[paidFile, 'done']]);
  expect((await receiptService.getReceipt(place, paid.id))?.proofMetadata.file).toBeUndefined();
  expect((await receiptService.getReceipt(place, owed.id))?.proofMetadata.file?.localUri).toBe('data:owed');
  expect((await fileService.listFiles('b2')).records.map(({ localUri }) => localUri).sort()).toEqual([
    'data:owed',
    undefined,
  ]);

  await enter('rest', 'payment', 40);
  // Looked at again when it is twice as old, and not each time somebody opens the page.
  expect(await waiting()).not.toContainEqual([owedFile, 'queued']);
  jest.setSystemTime(new Date('2025-03-15T10:03:00Z'));
  expect(await waiting()).toContainEqual([owedFile, 'queued']);
});
