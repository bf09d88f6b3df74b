import { onReset } from './reset';

let opened: string[] = [];

onReset(() => {
  opened = [];
});

export async function openLink(url: string): Promise<boolean> {
  opened.push(url);
  return true;
}

export const canOpen = async (_url: string): Promise<boolean> => true;

export const testLinks = { opened: (): readonly string[] => opened };
