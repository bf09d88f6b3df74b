import { onReset } from './reset';

let content = '';

onReset(() => {
  content = '';
});

export async function copyText(text: string): Promise<boolean> {
  content = text;
  return true;
}

export const readText = async (): Promise<string | null> => content;
