import { getProductIcon, type ProductIconPalette } from '@/apps/korvel/services/catalog/productIcons';

/** One shape of a symbol, on a grid of 24 by 24. */
export interface IconStroke {
  d: string;
  fill?: string;
  stroke?: string;
  strokeWidth?: number;
  opacity?: number;
  transform?: string;
}

const openBox = ({ symbolDark, symbol, symbolLight }: ProductIconPalette): IconStroke[] => {
  const facet = (d: string, fill: string) => ({ d, fill, stroke: symbolDark, strokeWidth: 0.42 });
  return [
    facet('M12 7.4l5.6 2.6L12 12.6 6.4 10z', symbolDark),
    facet('M6.4 10l5.6 2.6V19l-5.6-2.7z', '#A96C02'),
    facet('M17.6 10L12 12.6V19l5.6-2.7z', symbol),
    facet('M12 7.4L6.4 10 4 7.9l5.5-2.4z', symbolLight),
    facet('M12 7.4l5.6 2.6L20 7.9l-5.5-2.4z', symbolLight),
    facet('M6.4 10l5.6 2.6-2 2.7-5.9-2.8z', '#E8A20C'),
    facet('M17.6 10L12 12.6l2 2.7 5.9-2.8z', '#F0AC12'),
  ];
};

const fullBasket = ({ symbolDark, symbol, symbolLight, glow }: ProductIconPalette): IconStroke[] => [
  { d: 'M7.6 10.6L12 5.2l4.4 5.4', stroke: symbolDark, strokeWidth: 2.1 },
  { d: 'M5.2 10.4h13.6l-1.5 7.7H6.7z', fill: symbol, stroke: symbolDark, strokeWidth: 1.05 },
  { d: 'M5 9.6h14v2H5z', fill: symbolLight, opacity: 0.94 },
  { d: 'M9.2 13.2l.3 3M12 13.2v3M14.8 13.2l-.3 3', stroke: glow, strokeWidth: 1.25 },
  { d: 'M7 18.3h10', stroke: symbolDark, strokeWidth: 1.1 },
];

/** The symbol on a product's tile, from the back to the front. */
export function iconStrokes(
  key: string | undefined,
  palette: ProductIconPalette,
  color: string = palette.symbol,
): IconStroke[] {
  const icon = getProductIcon(key);
  if (icon.key === 'package') return openBox(palette);
  if (icon.key === 'basket') return fullBasket(palette);
  const copy = (x: number, y: number, stroke: string, strokeWidth: number, opacity = 1) => ({
    d: icon.path,
    stroke,
    strokeWidth,
    opacity,
    transform: `translate(${x} ${y}) scale(0.77)`,
  });
  return [
    copy(2.85, 3.05, palette.symbolDark, 3.7, 0.98),
    copy(2.35, 2.35, color, 2.9),
    copy(2.08, 2.05, palette.symbolLight, 0.75, 0.95),
  ];
}
