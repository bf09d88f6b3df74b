import { useCurrentLanguage } from './languageSetting';
import { translateKey } from './translateKey';
import { storedWordsOf, translatePaperText, translateStoredText } from './translateStoredText';
import { translateFacts, translateVisibleText } from './translateVisibleText';

/** Translates the parts of a text that is put together from several; `AppText` does so for whole ones. */
export function useVisibleText(): (english: string) => string {
  const language = useCurrentLanguage();
  return (english) => translateVisibleText(english, language);
}

/** The same for facts that stand beside each other. */
export function useVisibleFacts(): (english: string, typed?: readonly string[]) => string {
  const language = useCurrentLanguage();
  return (english, typed) => translateFacts(english, language, typed);
}

/** The same for parts that have a key of their own, because their Filipino differs from that of the word alone. */
export function useKeyedText(): (key: string) => string {
  const language = useCurrentLanguage();
  return (key) => translateKey(key, language);
}

/** The same for what records keep: their sentences hold values. */
export function useStoredText(): (stored: string, typed?: readonly string[]) => string {
  const language = useCurrentLanguage();
  return (stored, typed) => translateStoredText(stored, language, typed);
}

/** The same for a paper that is shown on a screen. */
export function usePaperText(): (english: string) => string {
  const language = useCurrentLanguage();
  return (english) => translatePaperText(english, language);
}

/** The stored words to look for in records, beside those that somebody typed in their language. */
export function useStoredWords(): (search: string) => readonly string[] {
  const language = useCurrentLanguage();
  return (search) => storedWordsOf(search, language);
}
