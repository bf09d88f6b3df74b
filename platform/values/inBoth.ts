import { keep } from './filledText';

/** Leaves out the places of values: "Charge {amount}" is called "Charge". */
export const withoutValues = (name: string): string => name.replace(/:? ?\(?\{\w+\}\)?/g, '');

/** Names of controls stand in brackets, "Tap [Complete Sale]": they read as they do on the control, in either language. */
export const withNames = (text: string, say: (name: string) => string): string =>
  text.replace(/\[([^\]]+)\]/g, (_, name: string) => `“${withoutValues(say(name))}”`);

/**
 * The English text, which reads in Filipino as given wherever it is drawn. For long texts of pages that few open: among the phrases,
 * everybody who reads Filipino would fetch them with the first page.
 */
export function inBoth(english: string, filipino: string): string {
  const text = withNames(english, (name) => name);
  return keep({ text, template: text, values: {}, filipino });
}
