import { buildSettings } from '@/platform/cloud/buildSettings';

export interface ReleaseEntry {
  version: string;
  date: string;
  changes: readonly string[];
}

/** Tells builds for the shop from those for tests. */
export const BUILD_TYPE = buildSettings.buildType;

/** The changes that each release brought to those who use it, the newest first. */
export const CHANGELOG: readonly ReleaseEntry[] = [
  {
    version: '0.1.0',
    date: 'December 2026',
    changes: [
      'Opens and works without a network, and syncs by itself once there is one.',
      'In English and Filipino.',
    ],
  },
];
