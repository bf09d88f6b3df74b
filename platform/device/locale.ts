import { getLocales } from 'expo-localization';

/** The tag of the language that the user put first, for example "fil-PH". */
export function deviceLocaleTag(): string | null {
  return getLocales()[0]?.languageTag ?? null;
}
