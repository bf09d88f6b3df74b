/**
 * Shares the props and the turning time between both versions of the spinner ring.
 */
export interface SpinnerRingProps {
  diameter: number;
  thickness: number;
  color?: string;
  trackColor?: string;
}

export const spinnerTurnMs = 900;
