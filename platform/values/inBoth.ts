const texts = new Map<string, string>();

/** Names of controls stand in brackets, "Tap [Complete Sale]": they read as they do on the control, in either language. */
const withNames = (text: string, say: (name: string) => string): string =>
  text.replace(/\[([^\]]+)\]/g, (_, name: string) => `“${say(name).replace(/:? ?\(?\{\w+\}\)?/g, '')}”`);

/**
 * The English text, which reads in Filipino as given wherever it is drawn. For long texts of pages that few open: among the phrases,
 * everybody who reads Filipino would fetch them with the first page.
 */
export function inBoth(english: string, filipino: string): string {
  const text = withNames(english, (name) => name);
  texts.set(text, filipino);
  return text;
}

export function lateFilipinoText(english: string, say: (name: string) => string): string | undefined {
  const filipino = texts.get(english);
  return filipino && withNames(filipino, say);
}
