/** What people hold in their hands. The app answers a Filipino browser in Filipino. */
export const phone = { viewport: { width: 390, height: 844 }, hasTouch: true, locale: 'en-PH' };
