import { classifyUserFacingError } from '@/apps/korvel/services/support/userFacingErrors';
import { notify } from '@/platform/device/dialogs';

/** For `useAction`: says what has not happened, and why. */
export const sayFailure = (title: string) => (error: unknown) =>
  notify(title, classifyUserFacingError(error).message);
