/** "+63 917 123 4567", "0917-123-4567" and a spreadsheet's "9171234567" are one number. */
export const phoneDigits = (phone: string | undefined): string =>
  (phone ?? '').replace(/\D/g, '').replace(/^63(?=\d{10}$)|^(?=9\d{9}$)/, '0');

/** Long enough to be somebody's. Whether it is, a call tells. */
export const isPhoneNumber = (text: string | undefined): boolean => phoneDigits(text).length >= 7;
