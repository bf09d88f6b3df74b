import type { AuditEntry } from '@/apps/korvel/offline/audit/types';
import { classifyAuditEvent, sanitizeRecord, stableAuditId, toAuditEvent } from './auditRules';

const entry: AuditEntry = {
  eventType: 'sale.completed',
  module: 'POS',
  action: 'Sale completed',
  summary: 'Sale completed',
  businessId: 'b1',
  branchId: 'br1',
  entityType: 'transaction',
  entityId: 'tx-1',
  actor: {},
  source: 'local_offline',
  outcome: 'success',
};

test('the id follows from what happened to what and when', () => {
  expect(stableAuditId({ ...entry, createdAt: '2024-05-01T08:00:00.000Z' })).toBe('mutation-rwr0yp');
});

test.each([
  [{}, 'routine'],
  [{ outcome: 'rejected' }, 'critical'],
  [{ outcome: undefined }, 'critical'],
  [{ outcome: 'failed', priority: 'important' }, 'important'],
  [{ action: 'Selling PRICE changed' }, 'critical'],
] as const)('%j is %s', (change, priority) => {
  expect(classifyAuditEvent({ ...entry, ...change })).toBe(priority);
});

test('secrets, diagnoses and endless values stay out of the trail', () => {
  const nested = { a: { b: { c: { d: { e: null, pinCode: 1 } } } } };
  expect(
    sanitizeRecord({ name: 'Nena', pin: '1234', visit: { Diagnosis: 'flu' }, total: 0, note: null }),
  ).toEqual({
    name: 'Nena',
    pin: '[redacted]',
    visit: { Diagnosis: '[redacted]' },
    total: 0,
    note: null,
  });
  expect(sanitizeRecord('x'.repeat(600))).toBe(`${'x'.repeat(500)}…`);
  expect(sanitizeRecord(Array(80).fill(1))).toHaveLength(50);
  expect(sanitizeRecord(nested)).toEqual({
    a: { b: { c: { d: { e: '[truncated]', pinCode: '[redacted]' } } } },
  });
  expect([0, '', null, false, true, 7].map(sanitizeRecord)).toEqual([
    undefined,
    undefined,
    undefined,
    undefined,
    true,
    7,
  ]);
  const reasons = ['Refresh TOKEN expired', 'y'.repeat(700), undefined];
  expect(reasons.map((failureReason) => toAuditEvent({ ...entry, failureReason }).failureReason)).toEqual([
    'Sensitive failure details redacted.',
    'y'.repeat(500),
    undefined,
  ]);
});
