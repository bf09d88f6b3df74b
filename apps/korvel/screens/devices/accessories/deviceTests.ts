import { isDeviceOnline } from '@/apps/korvel/services/cloud/connectivity';
import { lanRelayService } from '@/apps/korvel/services/devices/lanRelayService';
import {
  devicePairingService,
  type SeatReadiness,
} from '@/apps/korvel/services/pairing/devicePairingService';
import type { PrintScope } from '@/apps/korvel/services/printing/printerSettings';
import { testDrawerPulse, testPrintReceipt } from '@/apps/korvel/services/printing/receiptPrinting';
import { getKorvelSession } from '@/apps/korvel/services/session/korvelSession';
import { fillText, joinSentences } from '@/platform/values/filledText';

export type DeviceTestKey = 'printer' | 'scanner' | 'drawer' | 'kitchen' | 'lan' | 'display';

export interface DeviceTestResult {
  status: 'untested' | 'running' | 'success' | 'failed';
  message: string;
}

type Outcome = Pick<DeviceTestResult, 'message'> & { status: 'success' | 'failed' };

const good = (message: string): Outcome => ({ status: 'success', message });
const bad = (message: string): Outcome => ({ status: 'failed', message });

async function mainPosSession() {
  const session = await getKorvelSession();
  if (!session) throw new Error('Sign in as the branch owner on the main POS first.');
  return session;
}

/** The seat is checked in the cloud: without a network the answer would be an old one. */
async function testSeat(
  check: (session: Awaited<ReturnType<typeof mainPosSession>>) => Promise<SeatReadiness>,
  ready: string,
  offline: string,
): Promise<Outcome> {
  const session = await mainPosSession();
  const [isOnline, { seatId }] = await Promise.all([isDeviceOnline({ force: true }), check(session)]);
  return isOnline ? good(fillText(ready, { seat: seatId.slice(0, 8) })) : bad(offline);
}

const tests: Record<Exclude<DeviceTestKey, 'scanner'>, (scope: PrintScope) => Promise<Outcome>> = {
  async printer(scope) {
    const { printed, mode, message } = await testPrintReceipt(scope);
    return printed
      ? good(fillText('Receipt test passed via {mode}.', { mode }))
      : bad(message || 'Printer test failed. Check printer pairing or bridge status.');
  },
  async drawer() {
    const { drawerOpened, message } = await testDrawerPulse();
    return drawerOpened ? good('Drawer pulse sent successfully.') : bad(message || 'Drawer pulse failed.');
  },
  kitchen: () =>
    testSeat(
      (session) => devicePairingService.verifyKitchenDisplayReadiness(session),
      'Branch kitchen seat is ready ({seat}…). Pair the kitchen tablet, then send a small test order to confirm it appears in its queue.',
      'The main POS is offline. Connect to the internet, then run the kitchen readiness test again.',
    ),
  display: () =>
    testSeat(
      (session) => devicePairingService.verifyCustomerQueueDisplayReadiness(session),
      'Customer queue display seat is ready ({seat}…). Pair a tablet, then send a test order and confirm its status changes.',
      'The main POS is offline. Connect to the internet, then run the display readiness test again.',
    ),
  async lan() {
    const { businessId, branchId } = await mainPosSession();
    const scope = { businessId, branchId, deviceLabel: 'Main POS' };
    const { mode, detail } = await lanRelayService.enable(scope, 'host');
    if (mode !== 'hosting' && mode !== 'connected') return bad(detail);
    const next =
      'Now open Kitchen Queue or Order Taker on the paired tablet; its status will change to “LAN fallback active” after the handshake.';
    return good(joinSentences([detail, next]));
  },
};

const otherwise: Record<keyof typeof tests, string> = {
  printer: 'Printer test failed. Check printer pairing or bridge status.',
  drawer: 'Drawer pulse failed.',
  kitchen: 'Kitchen connection test failed.',
  display: 'Customer display connection test failed.',
  lan: 'Could not start the local relay.',
};

/** Never fails: a device that does not answer is a result. */
export const runDeviceTest = (key: keyof typeof tests, scope: PrintScope): Promise<Outcome> =>
  tests[key](scope).catch((error) => bad((error instanceof Error && error.message) || otherwise[key]));
