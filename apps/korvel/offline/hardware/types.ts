/** A piece that is cut to length: what it costs a metre (or a piece), and what comes off. */
export interface RoofingLine {
  version: number;
  /** The length of one piece. */
  lengthMeters: number;
  /** The prices, the discount a metre and the cost are those of a metre, else of a piece. */
  pricedPerMeter: boolean;
  priceLevel: 'selling' | 'dealer' | 'discounted';
  sellingPrice?: number;
  dealerPrice?: number;
  discountedPrice?: number;
  costPrice?: number;
  discountPerMeter: number;
  /** The discount on one piece, in pesos or percent. */
  itemDiscount: number;
  itemDiscountKind: 'fixed' | 'percentage';
  /** Part of the price that customers don't see by itself. */
  internalAddon: number;
  color?: string;
  gauge?: string;
  cuttingNotes?: string;
  supplierNotes?: string;
  installationNotes?: string;
}
