import {
  buildFeatures,
  type FeatureMonitoringSnapshot,
  type FeaturePlace,
} from '@/apps/korvel/services/sync/featureMonitoringSnapshotService';
import { registerOwnFeatures } from './ownFeatures';
import { registerShopFeatures } from './shopFeatures';

/** Of the branch in which this device stands: what it would tell others, with or without an account to tell it by. */
export async function featuresHere(place: FeaturePlace): Promise<FeatureMonitoringSnapshot['features']> {
  registerOwnFeatures();
  registerShopFeatures();
  return (await buildFeatures(place)).features;
}
