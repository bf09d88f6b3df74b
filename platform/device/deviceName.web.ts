import { webPage } from '@/platform/page/webPage';

// An Android browser also says "Linux", and one of an iPhone "Mac OS".
const systems = ['Android', 'iPhone', 'iPad', 'Windows', 'CrOS', 'Mac OS', 'Linux'];
// The order counts: a browser's text also names those that follow it here.
const browsers = [
  ['Edg', 'Edge'],
  ['Firefox', 'Firefox'],
  ['Chrome', 'Chrome'],
  ['Safari', 'Safari'],
] as const;

/** Answers what the owner would call this device: the browser, and where it runs. */
export function deviceName(): string {
  const agent = webPage?.userAgent ?? '';
  const system = systems.find((name) => agent.includes(name))?.replace('CrOS', 'Chromebook');
  const browser = browsers.find(([mark]) => agent.includes(mark))?.[1];
  return [browser, system].filter(Boolean).join(' · ') || 'Browser';
}
