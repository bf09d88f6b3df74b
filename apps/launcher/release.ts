import { buildSettings } from '@/platform/cloud/buildSettings';

/** What Google's console asks about an Android app that signs people in. */
export interface AndroidOAuthInfo {
  packageName: string;
  sha1: string;
}

const { applicationId, androidCertificate } = buildSettings;

/** The published package of the main product. */
export const release = {
  version: 'v3.27.93',
  buildNumber: 423,
  packageName: applicationId,
  androidOAuth: androidCertificate
    ? ({ packageName: applicationId, sha1: androidCertificate } satisfies AndroidOAuthInfo)
    : undefined,
};
