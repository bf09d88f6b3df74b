/** Only the mail that arrives proves an address: this finds what was typed into the wrong field, or half. */
export const isEmailAddress = (text: string): boolean => /^[^\s@]+@[^\s@]+\.[^\s@]+$/.test(text);
