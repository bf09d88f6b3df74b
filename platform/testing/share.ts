/*
 * Takes shared files and texts through one function and answers with the result a test has chosen,
 * at first 'shared'.
 */
import type { SharedFile, SharedText, ShareResult } from '@/platform/paper/share.types';
import { onReset } from './reset';

export type { SharedFile, SharedText, ShareResult } from '@/platform/paper/share.types';

let shared: Array<SharedFile | SharedText> = [];
let answer: ShareResult = 'shared';

onReset(() => {
  shared = [];
  answer = 'shared';
});

async function take(content: SharedFile | SharedText): Promise<ShareResult> {
  // Any other answer means nothing left the app, so the content is not listed.
  if (answer === 'shared') shared.push(content);
  return answer;
}

export const shareFile: (file: SharedFile) => Promise<ShareResult> = take;
export const shareText: (text: SharedText) => Promise<ShareResult> = take;

export const testShare = {
  shared: (): ReadonlyArray<SharedFile | SharedText> => shared,
  answerWith(result: ShareResult): void {
    answer = result;
  },
};
