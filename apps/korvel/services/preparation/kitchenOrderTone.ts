import { createJsonStore } from '@/apps/korvel/offline/store/jsonStore';
import { overDefaults } from '@/apps/korvel/offline/store/overDefaults';
import { UserActionError } from '@/apps/korvel/services/support/userFacingErrors';
import { beep } from '@/platform/device/beep';
import { nativeModules } from '@/platform/device/nativeModules';

export interface KitchenOrderToneSettings {
  enabled: boolean;
  title: string;
  uri?: string;
}

const DEFAULTS: KitchenOrderToneSettings = { enabled: true, title: 'Device default notification' };

/** The tone that this device plays when an order comes in. */
export const toneSettings = createJsonStore<KitchenOrderToneSettings>({
  key: 'korvel.kitchenOrderTone.v1',
  defaults: () => DEFAULTS,
  normalize: (stored) => overDefaults(DEFAULTS, stored),
  owner: 'installation',
});

export const kitchenOrderToneService = {
  load: () => toneSettings.load(),
  save: (settings: KitchenOrderToneSettings) => toneSettings.save(settings),

  /** Whether nothing would be heard until somebody touches the page. */
  isSilenced: () => nativeModules.kitchenOrderTone === null && beep.isSilenced(),
  subscribe: beep.subscribe,

  canChoose: () => nativeModules.kitchenOrderTone !== null,

  async choose(): Promise<KitchenOrderToneSettings> {
    const { kitchenOrderTone: device } = nativeModules;
    if (!device) {
      throw new UserActionError('Native ringtone selection is available in the Android app.');
    }
    const current = await toneSettings.load();
    const chosen = await device.chooseTone(current.uri ?? null);
    return chosen ? toneSettings.save({ enabled: true, ...chosen }) : current;
  },

  /** True when something sounds. `force`: to try it, also where it is switched off. */
  async play(force = false): Promise<boolean> {
    const { enabled, uri } = await toneSettings.load().catch(() => DEFAULTS);
    if (!enabled && !force) return false;
    const { kitchenOrderTone: device } = nativeModules;
    return device ? device.play(uri ?? null).catch(() => false) : beep.play();
  },
};
