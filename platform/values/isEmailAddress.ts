/**
 * Answers whether a text looks like an address. Only the mail that arrives proves one: this finds what was
 * typed into the wrong field, or half.
 */
export const isEmailAddress = (text: string): boolean => /^[^\s@]+@[^\s@]+\.[^\s@]+$/.test(text);
