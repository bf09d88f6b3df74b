import type { AuthSessionResult } from '@/platform/cloud/authBrowser';
import { onReset } from './reset';

export type { AuthSessionResult } from '@/platform/cloud/authBrowser';

type Answer = (url: string, callbackUrl: string) => AuthSessionResult | Promise<AuthSessionResult>;
const closeAtOnce: Answer = () => ({ type: 'cancel' });
let answer = closeAtOnce;

onReset(() => {
  answer = closeAtOnce;
});

export const openAuthSession = async (url: string, callbackUrl: string): Promise<AuthSessionResult> =>
  answer(url, callbackUrl);

export function completePendingAuthSession(): void {}

export const testAuthBrowser = {
  answerWith(next: Answer): void {
    answer = next;
  },
};
