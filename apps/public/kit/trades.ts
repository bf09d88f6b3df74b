/** How a trade's pages look. */
export interface Trade {
  name: string;
  soft: string;
  /** The colours of the trade's band, from the left to the right. */
  from: string;
  to: string;
}

/** Written into the page by its build, from the app's editions. */
declare const TRADES: Readonly<Record<string, Trade>>;

const idOf = (id = '') => (TRADES[id] ? id : 'retail');

export const tradeOf = (id?: string): Trade => TRADES[idOf(id)] as Trade;
export const tradeLogo = (id?: string): string => `/pages/logos/${idOf(id)}.svg`;
