/** The phone that people here hold in their hands; the app answers it in Filipino. */
export const phone = { viewport: { width: 390, height: 844 }, hasTouch: true, locale: 'en-PH' };
export const englishPhone = { ...phone, locale: 'en-US' };
