const texts = new Map<string, string>();

/**
 * The English text, which reads in Filipino as given wherever it is drawn. For long texts of pages that few open: among the phrases,
 * everybody who reads Filipino would fetch them with the first page.
 */
export function inBoth(english: string, filipino: string): string {
  texts.set(english, filipino);
  return english;
}

export const lateFilipinoText = (english: string): string | undefined => texts.get(english);
