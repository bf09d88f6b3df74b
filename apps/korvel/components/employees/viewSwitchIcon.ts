import { outlineIcon } from '@/ui/icons/outlineIcon';

/** An eye, and an arrow to the other view. */
export const ViewSwitchIcon = outlineIcon(1.8, [
  'M2.6 13.4C4.8 9.4 8 7.4 11.4 7.4s6.6 2 8.8 6c-2.2 4-5.4 6-8.8 6s-6.6-2-8.8-6z',
  'M14 13.4a2.6 2.6 0 1 1-5.2 0 2.6 2.6 0 0 1 5.2 0z',
  'M17 7.4l4-4',
  'M17.6 3.2h3.6v3.6',
]);
