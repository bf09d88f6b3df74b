/** English texts that were drawn in Filipino without having a Filipino form. Development builds only. */
const noted = new Set<string>();

const wordPattern = /[A-Za-z]{2}/;

export function noteUntranslated(text: string): void {
  if (wordPattern.test(text)) noted.add(text);
}

export function listUntranslated(): string[] {
  return [...noted].sort();
}

// Read by `npm run look` and the browser stories.
if (__DEV__) Object.assign(globalThis, { __korvelUntranslated: listUntranslated });
