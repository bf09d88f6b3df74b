/** As the device's clock shows it. */
export const clockTime = (): string =>
  new Date().toLocaleTimeString('en-PH', { hour: 'numeric', minute: '2-digit' });
