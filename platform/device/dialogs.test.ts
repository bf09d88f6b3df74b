/*
 * Checks the dialog queue from the caller's side: questions wait in order, each promise settles
 * with its own answer, an empty list of choices rejects, and an inner host takes over the drawing
 * while it is subscribed.
 */
import { testDialogs } from '@/platform/testing/dialogs';
import { confirm, dialogQueue, notify, showDialog } from './dialogs';

test('asks one question after the other, each answered by its own choice', async () => {
  const first = showDialog({
    title: 'Print again?',
    choices: [
      { label: 'Receipt', value: 1 },
      { label: 'Kitchen slip', value: 2 },
    ],
  });
  const second = confirm({ title: 'Void this sale?', confirmLabel: 'Void', destructive: true });
  const third = notify('Saved');

  testDialogs.press('Kitchen slip');
  expect(await first).toBe(2);
  expect(testDialogs.shown()?.title).toBe('Void this sale?');
  // Closing without a choice gives the dismissValue, which confirm sets to false.
  testDialogs.dismiss();
  expect(await second).toBe(false);
  testDialogs.press('OK');
  await third;
  expect(testDialogs.shown()).toBeNull();
});

test('refuses a question without a choice', async () => {
  await expect(showDialog({ title: 'Nothing to choose', choices: [] })).rejects.toThrow('one to eight');
});

test('a question is drawn once: by the host inside an app, where there is one', async () => {
  const leave = dialogQueue.subscribeInside(jest.fn());
  const answer = showDialog({ title: 'Apply?', choices: [{ label: 'Apply', value: true }] });
  // The dialog is still at the head of the queue, but first() hides it as long as an inner host is
  // subscribed.
  expect([dialogQueue.first(), dialogQueue.firstInside()?.request.title]).toEqual([null, 'Apply?']);
  leave();
  // Once the inner host has left, the same unanswered dialog shows up for the outer one.
  expect(dialogQueue.first()?.request.title).toBe('Apply?');
  dialogQueue.first()?.answer(true);
  expect(await answer).toBe(true);
});
