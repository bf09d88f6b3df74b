import { newRecordId } from './newRecordId';

const FORM = /^[0-9a-f]{8}-[0-9a-f]{4}-7[0-9a-f]{3}-[89ab][0-9a-f]{3}-[0-9a-f]{12}$/;

test('ids follow time, in the form that a database takes for one', () => {
  jest.useFakeTimers({ now: new Date('2026-03-02T08:00:00Z') });
  const ids = Array.from({ length: 50 }, () => {
    jest.setSystemTime(Date.now() + 1);
    return newRecordId();
  });
  expect(ids).toEqual([...ids].sort());
  for (const id of ids) expect(id).toMatch(FORM);
});
