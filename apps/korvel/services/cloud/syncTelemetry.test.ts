import {
  flushModuleSyncTelemetry,
  loadModuleSyncTelemetry,
  recordModuleSyncTelemetry,
} from './syncTelemetry';

const mockRpc = jest.fn();
jest.mock('@/platform/cloud/supabase', () => ({
  supabase: { rpc: (...args: unknown[]) => mockRpc(...args) },
}));

const record = (durationMs: number) =>
  recordModuleSyncTelemetry({ kind: 'token', module: 'cafe', businessId: 'b', branchId: 'm', durationMs });
const waiting = async () => (await loadModuleSyncTelemetry()).map(({ durationMs }) => durationMs);

test('an upload sends the 50 oldest and keeps what was recorded meanwhile; a failed one keeps all', async () => {
  for (let count = 0; count < 301; count += 1) void record(count);
  expect([(await waiting()).length, (await waiting())[0]]).toEqual([300, 1]);

  mockRpc.mockResolvedValueOnce({ error: { message: 'down' } });
  await flushModuleSyncTelemetry();
  expect((await waiting()).length).toBe(300);

  mockRpc.mockImplementationOnce(async (_name, { p_events }) => {
    expect(p_events).toHaveLength(50);
    expect(p_events[0]).toMatchObject({ durationMs: 1, dataset: null, rows: 0, cursorLag: null });
    await record(999);
    return { error: null };
  });
  await flushModuleSyncTelemetry();
  const left = await waiting();
  expect([left.length, left[0], left.at(-1)]).toEqual([251, 51, 999]);
});
