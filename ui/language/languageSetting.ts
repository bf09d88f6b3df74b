import { useEffect, useState, useSyncExternalStore } from 'react';
import { deviceLocaleTag } from '@/platform/device/locale';
import { webPage } from '@/platform/page/webPage';
import { keyValueStore } from '@/platform/storage/keyValueStore';
import { bendUnitsWhere } from '@/platform/values/countedUnit';
import { translatePapersBy } from '@/platform/values/sayOnPaper';
import { loadFilipinoTexts } from './filipinoTexts';
import type { KorvelLanguage } from './korvelTranslations';
import { translateKey } from './translateKey';
import { translatePaperText, translateStoredName } from './translateStoredText';
import { translateVisibleText } from './translateVisibleText';

export type { KorvelLanguage };
/** "taglish" comes from older installs and means Filipino. */
export type KorvelLanguageInput = KorvelLanguage | 'taglish';

const settingKey = 'korvel.language';
const cookieName = 'korvel_language';
const cookieAttributes = 'path=/; max-age=31536000; SameSite=Lax';

let current: KorvelLanguage | undefined;
/** The language that the user has chosen since the app was opened. */
let chosen: KorvelLanguage | undefined;
let reading: Promise<void> | undefined;
const listeners = new Set<() => void>();

function languageOfDevice(): KorvelLanguage {
  const tag = deviceLocaleTag()?.toLowerCase() ?? '';
  return ['ph', 'fil', 'tl'].some((part) => tag.includes(part)) ? 'filipino' : 'english';
}

function readLanguage(value: string | null | undefined): KorvelLanguage | undefined {
  if (value === 'taglish') return 'filipino';
  return value === 'english' || value === 'filipino' ? value : undefined;
}

function apply(language: KorvelLanguage) {
  current = language;
  webPage?.setLanguage(language === 'filipino' ? 'fil' : 'en');
  for (const listener of [...listeners]) listener();
}

/** Loads what has to arrive before a text can be drawn in the language; null when nothing has to. */
const textsOf = (language: KorvelLanguage) => (language === 'filipino' ? loadFilipinoTexts() : null);

async function readSetting() {
  const stored = await keyValueStore.getItem(settingKey).catch(() => null);
  const language = readLanguage(stored ?? readWebCopy()) ?? getKorvelLanguage();
  await textsOf(language);
  // A choice made while the read was under way stands.
  if (!chosen) apply(language);
}

function readWebCopy(): string | null {
  return webPage?.readLocalStorage(settingKey) || webPage?.readCookie(cookieName) || null;
}

function writeWebCopy(language: KorvelLanguage) {
  webPage?.writeLocalStorage(settingKey, language);
  webPage?.writeCookie(cookieName, language, cookieAttributes);
}

/** The same person reads them both. */
function followOtherTab(keys: readonly string[]) {
  if (!keys.includes(settingKey)) return;
  chosen = undefined;
  void readSetting();
}

function subscribe(listener: () => void): () => void {
  listeners.add(listener);
  if (!reading) {
    reading = readSetting();
    keyValueStore.onForeignChange(followOtherTab);
  }
  return () => listeners.delete(listener);
}

export function getKorvelLanguage(): KorvelLanguage {
  current ??= readLanguage(readWebCopy()) ?? languageOfDevice();
  return current;
}

// On a screen "Change" is a button, on paper money.
bendUnitsWhere(() => getKorvelLanguage() === 'english');
translatePapersBy(
  (english) =>
    english === 'Change'
      ? translateKey('change_due', getKorvelLanguage())
      : translateVisibleText(english, getKorvelLanguage()),
  (english) => translatePaperText(english, getKorvelLanguage()),
  (name) => translateStoredName(name, getKorvelLanguage()),
);

/** The texts that the first screen is drawn with. */
export const loadFirstTexts = (): Promise<void> | null => textsOf(getKorvelLanguage());

export function setKorvelLanguage(value: KorvelLanguageInput): void {
  const language = readLanguage(value) ?? getKorvelLanguage();
  chosen = language;
  const texts = textsOf(language);
  if (texts) texts.then(() => chosen === language && apply(language));
  else apply(language);
  writeWebCopy(language);
  keyValueStore.setItem(settingKey, language).catch(() => undefined);
}

/** The language alone, for texts: one subscription and no state of its own. */
export function useCurrentLanguage(): KorvelLanguage {
  return useSyncExternalStore(subscribe, getKorvelLanguage, getKorvelLanguage);
}

export function useKorvelLanguage() {
  const language = useCurrentLanguage();
  // An element that appears once the read has begun counts as ready: the choice in force is good enough.
  const [ready, setReady] = useState(reading !== undefined);
  useEffect(() => {
    if (ready) return;
    let shown = true;
    reading?.then(() => shown && setReady(true));
    return () => {
      shown = false;
    };
  }, [ready]);
  return { language, setLanguage: setKorvelLanguage, t: (key: string) => translateKey(key, language), ready };
}
