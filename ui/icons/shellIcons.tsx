import { outlineIcon } from './outlineIcon';

function icon(...paths: string[]) {
  return outlineIcon(1.7, paths);
}

const panel =
  'M5.2 4h13.6A1.2 1.2 0 0 1 20 5.2v13.6a1.2 1.2 0 0 1-1.2 1.2H5.2A1.2 1.2 0 0 1 4 18.8V5.2A1.2 1.2 0 0 1 5.2 4z';

export const ShellIcX = icon('M6 6l12 12', 'M18 6 6 18');
export const ShellIcMenu = icon('M4 7h16', 'M4 12h16', 'M4 17h16');
export const ShellIcChevronRight = icon('M9.5 6l6 6-6 6');
export const ShellIcChevronLeft = icon('M14.5 6l-6 6 6 6');
export const ShellIcPanelOpen = icon(panel, 'M9.4 4v16', 'M13.4 9.4l2.6 2.6-2.6 2.6');
export const ShellIcPanelClose = icon(panel, 'M9.4 4v16', 'M16 9.4 13.4 12l2.6 2.6');
export const ShellIcHome = icon('M3.6 10.8 12 4l8.4 6.8', 'M5.6 9.4V20h12.8V9.4', 'M9.8 20v-5.6h4.4V20');
export const ShellIcPOS = icon('M5.4 8.4h13.2l1 12H4.4z', 'M8.4 11V7.4a3.6 3.6 0 0 1 7.2 0V11');
export const ShellIcAdd = icon(
  'M20.4 12a8.4 8.4 0 1 1-16.8 0 8.4 8.4 0 0 1 16.8 0z',
  'M12 8.2v7.6',
  'M8.2 12h7.6',
);
export const ShellIcBoxes = icon(
  'M4 4h6.4v6.4H4z',
  'M13.6 4H20v6.4h-6.4z',
  'M4 13.6h6.4V20H4z',
  'M13.6 13.6H20V20h-6.4z',
);
export const ShellIcWallet = outlineIcon(
  1.7,
  [
    'M4.6 7.6h14.2a1.6 1.6 0 0 1 1.6 1.6v9.2a1.6 1.6 0 0 1-1.6 1.6H5.2a1.6 1.6 0 0 1-1.6-1.6V6.6',
    'M17.4 7.6V5.4A1.4 1.4 0 0 0 16 4H5.4a1.8 1.8 0 0 0 0 3.6',
  ],
  { x: 16.4, y: 13.8, radius: 1.3 },
);
export const ShellIcLogout = icon(
  'M10 4H5.2A1.2 1.2 0 0 0 4 5.2v13.6A1.2 1.2 0 0 0 5.2 20H10',
  'M10 12h10.4',
  'M16.6 8.2l3.8 3.8-3.8 3.8',
);
export const ShellIcSwitch = icon(
  'M4 8.4h15.4',
  'M15.8 4.8l3.6 3.6-3.6 3.6',
  'M20 15.6H4.6',
  'M8.2 12l-3.6 3.6 3.6 3.6',
);
