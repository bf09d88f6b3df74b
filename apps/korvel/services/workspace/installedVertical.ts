import type { BusinessVerticalId } from '@/apps/korvel/offline/workspace/records';
import { getDedicatedBusinessModule } from './deviceMode';

/** The vertical that this build, or this browser's web app, was installed for. */
export function readInstalledVertical(): BusinessVerticalId | undefined {
  return getDedicatedBusinessModule();
}
