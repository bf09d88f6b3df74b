/*
 * Tests the owner's PIN gate by pressing the digits of the prompt it draws, with the PIN service
 * mocked. `open` renders a small screen around the hook and returns `ask`, which starts a request
 * and gives back a way to look at its answer later. The last test leaves the screen out and drives
 * `usePinEntry` directly, to count wrong PINs key by key.
 */
import { act, fireEvent, render, renderHook, screen, waitFor } from '@testing-library/react-native';
import { mutationAuditService } from '@/apps/korvel/services/audit/mutationAuditService';
import { hasVoidPin, verifyVoidPin } from '@/apps/korvel/services/settings/voidPinService';
import { UserActionError } from '@/apps/korvel/services/support/userFacingErrors';
import { useOwnerPinGate } from './useOwnerPinGate';
import { usePinEntry } from './usePinEntry';

jest.mock('@/apps/korvel/services/settings/voidPinService');

const place = { businessId: 'shop', branchId: 'main' };

type Gate = ReturnType<typeof useOwnerPinGate>;

/**
 * Hands out the gate on each render and draws its prompt, without which there would be no digits
 * to press.
 */
function Screen({ take }: { take: (gate: Gate) => void }) {
  const gate = useOwnerPinGate(place);
  take(gate);
  return gate.pinPromptElement;
}

function open() {
  let gate = {} as Gate;
  const take = (next: Gate) => {
    gate = next;
  };
  render(<Screen take={take} />);
  // Returns a function instead of the answer: the request stays open until somebody types or
  // cancels, so waiting for it here would never end.
  const ask = async (...input: Parameters<typeof gate.requireOwnerPin>) => {
    let answer: boolean | undefined;
    await act(async () => void gate.requireOwnerPin(...input).then((given) => (answer = given)));
    return () => answer;
  };
  return { ask };
}

/**
 * Each digit gets its own `act`, so the check that a press starts can settle before the next
 * press.
 */
const type = async (pin: string) => {
  for (const digit of pin) await act(async () => void fireEvent.press(screen.getByLabelText(digit)));
};

beforeEach(() => {
  jest.mocked(hasVoidPin).mockResolvedValue(true);
  // Right only as a whole: '8642' and '86420' are checked on the way and refused.
  jest.mocked(verifyVoidPin).mockImplementation(async (pin) => ({ authorized: pin === '864209' }));
});

test('lets everyone pass where the owner has set no PIN', async () => {
  jest.mocked(hasVoidPin).mockResolvedValue(false);
  expect((await open().ask('cash_adjustments'))()).toBe(true);
  expect(screen.queryByText('Owner Authorization')).toBeNull();
});

test('opens with the last digit of the right PIN, and writes down what for', async () => {
  const record = jest.spyOn(mutationAuditService, 'record');
  const answer = await open().ask('cash_adjustments', { detail: 'Cash in' });
  await type('111111');
  expect(screen.getByText('Incorrect PIN. Try again.')).toBeTruthy();
  // Five of the six digits. The refusals so far stay silent and the request stays open.
  await type('86420');
  expect(answer()).toBeUndefined();
  await type('9');
  await waitFor(() => expect(answer()).toBe(true));
  expect(screen.queryByText('Owner Authorization')).toBeNull();
  // The fallback to an empty list leaves `event` undefined if nothing was recorded, and the next
  // expectation then fails.
  const [event] = record.mock.lastCall ?? [];
  expect(event).toMatchObject({ ...place, entityId: 'cash_adjustments', about: 'Cash in' });
});

test('says that a short PIN is wrong once nobody types on', async () => {
  const stuck = 'No match. Delete it, or type on.';
  await open().ask('cash_adjustments');
  await type('1111');
  expect(screen.queryByText(stuck)).toBeNull();
  // The sentence comes after a pause in typing, so the test waits for it, up to 3 seconds.
  await screen.findByText(stuck, {}, { timeout: 3000 });
  await type('1');
  expect(screen.queryByText(stuck)).toBeNull();
});

test('answers no to whoever cancels, and to whoever was asked over', async () => {
  const { ask } = open();
  const first = await ask('cash_adjustments');
  const second = await ask('discounts');
  expect(first()).toBe(false);
  await act(async () => void fireEvent.press(screen.getByText('Cancel')));
  expect(second()).toBe(false);
});

test('a device that cannot check a PIN says so, also to whoever types its last digits', async () => {
  jest.mocked(verifyVoidPin).mockRejectedValue(new UserActionError('Connect it once.'));
  await open().ask('cash_adjustments');
  // The check already fails at the fourth digit, '8642'. The last two, '0' and '9', are typed
  // after the message appears and must not wipe it.
  await type('864209');
  expect(screen.getByText('Connect it once.')).toBeTruthy();
});

test('a wrong PIN counts, also when it is taken back before the sixth digit', async () => {
  const onWrong = jest.fn();
  const verify = async (pin: string) => pin === '8642';
  const { result } = renderHook(() => usePinEntry({ verify, onWrong, onAuthorized: () => undefined }));
  const press = async (keys: string) => {
    for (const key of keys) await act(async () => result.current.press(key));
  };
  // Four digits are checked and refused, but not counted yet, as more may follow.
  await press('1111');
  expect(onWrong).toHaveBeenCalledTimes(0);
  // The first delete counts the refused PIN; the second finds nothing refused and adds no more.
  await press('⌫⌫');
  expect(onWrong).toHaveBeenCalledTimes(1);
  // '11' was left standing, so this makes '111111'. The sixth digit counts once and empties the
  // entry.
  await press('1111');
  expect(onWrong).toHaveBeenCalledTimes(2);
  // The deletes meet an empty entry and count nothing, then '8642' is right.
  await press('⌫⌫⌫⌫8642');
  expect(onWrong).toHaveBeenCalledTimes(2);
  await press('1111');
  await act(async () => result.current.finish());
  expect(result.current).toMatchObject({ digits: 0, error: 'Incorrect PIN. Try again.' });
  expect(onWrong).toHaveBeenCalledTimes(3);
});
