import { createJsonStore } from '@/apps/korvel/offline/store/jsonStore';
import { buildSettings } from '@/platform/cloud/buildSettings';
import { supabase } from '@/platform/cloud/supabase';

export interface ModuleSyncTelemetryEvent {
  eventId: string;
  kind: 'token' | 'delta' | 'snapshot' | 'aggregate' | 'legacy_fallback' | 'error' | 'realtime_reconnect';
  module: string;
  businessId: string;
  branchId: string;
  dataset?: string;
  durationMs: number;
  rows?: number;
  pages?: number;
  approximateBytes?: number;
  cursorLag?: number;
  recordedAt: string;
}

const MAX_EVENTS = 300;
const EVENTS_OF_AN_UPLOAD = 50;

const queue = createJsonStore<ModuleSyncTelemetryEvent[]>({
  key: 'korvel.business-module-sync-v2.telemetry.v1',
  defaults: () => [],
  normalize: (stored) => (Array.isArray(stored) ? stored : []),
  owner: 'installation',
});

const digits = () => Math.random().toString(36).slice(2);

/** Resolves when the event is stored; never fails. */
export async function recordModuleSyncTelemetry(
  event: Omit<ModuleSyncTelemetryEvent, 'eventId' | 'recordedAt'>,
): Promise<void> {
  const recorded = {
    ...event,
    eventId: `${Date.now().toString(36)}-${digits()}-${digits()}`,
    recordedAt: new Date().toISOString(),
  };
  await queue.update((events) => [...events, recorded].slice(-MAX_EVENTS)).catch(() => undefined);
}

/** The events that wait for upload, oldest first, once the recordings under way are stored. */
export const loadModuleSyncTelemetry = (): Promise<ModuleSyncTelemetryEvent[]> =>
  queue.update((events) => events).catch(() => []);

const toUpload = (event: ModuleSyncTelemetryEvent) => ({
  eventId: event.eventId,
  kind: event.kind,
  module: event.module,
  businessId: event.businessId,
  branchId: event.branchId,
  dataset: event.dataset ?? null,
  durationMs: event.durationMs,
  rows: event.rows ?? 0,
  pages: event.pages ?? 0,
  approximateBytes: event.approximateBytes ?? 0,
  cursorLag: event.cursorLag ?? null,
  appVersion: buildSettings.appVersion,
  recordedAt: event.recordedAt,
});

/** Uploads the oldest events once; never fails. What does not get through waits for the next time. */
export async function flushModuleSyncTelemetry(): Promise<void> {
  if (!supabase) return;
  const oldest = (await loadModuleSyncTelemetry()).slice(0, EVENTS_OF_AN_UPLOAD);
  if (oldest.length === 0) return;
  try {
    const { error } = await supabase.rpc('business_module_record_sync_telemetry', {
      p_events: oldest.map(toUpload),
    });
    if (error) return;
    const sent = new Set(oldest.map(({ eventId }) => eventId));
    await queue.update((events) => events.filter(({ eventId }) => !sent.has(eventId)));
  } catch {
    // The events stay, or go up once more.
  }
}
