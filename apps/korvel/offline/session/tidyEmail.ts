/** The form in which e-mail addresses are stored, sent and compared. */
export const tidyEmail = (email: string): string => email.trim().toLowerCase();
