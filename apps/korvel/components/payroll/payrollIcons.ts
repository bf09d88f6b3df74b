import { outlineIcon } from '@/ui/icons/outlineIcon';

const icon = (...args: [readonly string[], { x: number; y: number; radius: number }?]) =>
  outlineIcon(1.6, ...args);

export const PyIcWallet = icon(
  ['M4 8.5h14.5a2 2 0 0 1 2 2v7a2 2 0 0 1-2 2h-13a2 2 0 0 1-2-2v-10a2 2 0 0 1 2-2h11.5v3'],
  { x: 16.8, y: 14, radius: 1.2 },
);
export const PyIcCheckCircle = icon([
  'M12 3.5a8.5 8.5 0 1 1 0 17 8.5 8.5 0 0 1 0-17Z',
  'm8.3 12.2 2.6 2.6 4.9-5.2',
]);
export const PyIcCalc = icon([
  'M7 3.5h10a2 2 0 0 1 2 2v13a2 2 0 0 1-2 2H7a2 2 0 0 1-2-2v-13a2 2 0 0 1 2-2Z',
  'M8.5 7.5h7',
  'M8.6 11.5h.01M12 11.5h.01M15.4 11.5h.01M8.6 14.5h.01M12 14.5h.01M15.4 14.5h.01M8.6 17.5h.01M12 17.5h.01M15.4 17.5h.01',
]);
export const PyIcCoins = icon([
  'M14.8 9.2a5.8 5.8 0 1 1 0 11.6 5.8 5.8 0 0 1 0-11.6Z',
  'M6.6 14.2a5.8 5.8 0 1 1 7.7-7.6',
  'M14.8 12.8v4.4M12.6 15H17',
]);
export const PyIcPrinter = icon(
  [
    'M7.5 8.5v-5h9v5',
    'M7.5 17H5a1.5 1.5 0 0 1-1.5-1.5V10A1.5 1.5 0 0 1 5 8.5h14a1.5 1.5 0 0 1 1.5 1.5v5.5A1.5 1.5 0 0 1 19 17h-2.5',
    'M7.5 14h9v6.5h-9Z',
  ],
  { x: 17.5, y: 11.3, radius: 0.9 },
);
