import { onReset } from './reset';

let tag: string | null = 'en-US';

onReset(() => {
  tag = 'en-US';
});

export const deviceLocaleTag = (): string | null => tag;

export const testLocale = {
  set(next: string | null): void {
    tag = next;
  },
};
