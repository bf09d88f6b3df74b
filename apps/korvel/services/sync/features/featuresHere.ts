import {
  type FeatureKey,
  type FeatureSnapshot,
  MONITORED_FEATURES,
} from '@/apps/korvel/services/cloud/syncRegistry';
import {
  buildFeature,
  type FeaturePlace,
} from '@/apps/korvel/services/sync/featureMonitoringSnapshotService';
import { registerOwnFeatures } from './ownFeatures';
import { registerShopFeatures } from './shopFeatures';

/** Of the branch in which this device stands: what it would tell others, with or without an account to tell it by. */
export async function featuresHere(
  place: FeaturePlace,
): Promise<Partial<Record<FeatureKey, FeatureSnapshot>>> {
  registerOwnFeatures();
  registerShopFeatures();
  const built = await Promise.all(MONITORED_FEATURES.map((key) => buildFeature(key, place)));
  return Object.fromEntries(built.flatMap((feature) => (feature ? [[feature.featureKey, feature]] : [])));
}
