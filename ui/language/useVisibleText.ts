import { useCurrentLanguage } from './languageSetting';
import { translateVisibleText } from './translateVisibleText';

/** Translates the parts of a text that is put together from several; `AppText` does so for whole ones. */
export function useVisibleText(): (english: string) => string {
  const language = useCurrentLanguage();
  return (english) => translateVisibleText(english, language);
}
