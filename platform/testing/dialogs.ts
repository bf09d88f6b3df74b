import { type DialogRequest, dialogQueue } from '@/platform/device/dialogs';
import { onReset } from './reset';

onReset(() => {
  for (let open = dialogQueue.first(); open; open = dialogQueue.first()) {
    open.answer(open.request.dismissValue);
  }
});

/** Stands for the person in front of the screen. */
export const testDialogs = {
  shown: (): DialogRequest<unknown> | null => dialogQueue.first()?.request ?? null,
  press(label: string): void {
    const open = dialogQueue.first();
    const choice = open?.request.choices.find((each) => each.label === label);
    if (!open || !choice) throw new Error(`No dialog with the choice "${label}" is open.`);
    open.answer(choice.value);
  },
  dismiss(): void {
    const open = dialogQueue.first();
    open?.answer(open.request.dismissValue);
  },
};
