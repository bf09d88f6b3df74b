import type { KorvelSession } from '@/apps/korvel/offline/session/records';

export interface SeatReadiness {
  seatId: string;
  checkedAt: string;
}

// Stand-in: there are no seats for other devices before they can be paired.
export const devicePairingService = {
  async verifyKitchenDisplayReadiness(_session: KorvelSession): Promise<SeatReadiness> {
    throw new Error('Kitchen displays cannot be paired yet.');
  },
  async verifyCustomerQueueDisplayReadiness(_session: KorvelSession): Promise<SeatReadiness> {
    throw new Error('Customer displays cannot be paired yet.');
  },
};
