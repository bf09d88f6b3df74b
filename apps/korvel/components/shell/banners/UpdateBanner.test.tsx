import { act, fireEvent, render, screen } from '@testing-library/react-native';
import { editionOf } from '@/apps/korvel/services/editions/businessVerticals';
import {
  installApkUpdateInApp,
  resetInAppApkUpdateProgress,
} from '@/apps/korvel/services/updates/apkInstall';
import type { ApkUpdateManifest } from '@/apps/korvel/services/updates/apkManifest';
import { checkForApkUpdate } from '@/apps/korvel/services/updates/apkUpdateService';
import { testAndroid } from '@/platform/testing/androidActivity';
import { UpdateBanner } from './UpdateBanner';

const mockPush = jest.fn();
jest.mock('expo-router', () => ({ router: { push: (route: string) => mockPush(route) } }));

let mockVertical = editionOf('retail');
jest.mock('@/apps/korvel/components/workspace/BusinessWorkspaceProvider', () => ({
  useBusinessWorkspace: () => ({ vertical: mockVertical }),
}));

jest.mock('@/platform/cloud/buildSettings', () => ({
  buildSettings: {
    appVersion: '1.2.9',
    buildNumber: 40,
    downloadBaseUrl: 'https://get.example.ph',
    updateManifestUrl: 'https://get.example.ph/manifest.json',
  },
}));

const manifest: ApkUpdateManifest = {
  latestVersion: '1.3.0',
  latestBuildNumber: 41,
  apkUrl: 'https://get.example.ph/app.apk',
};

let isPackageThere: boolean;

beforeEach(() => {
  isPackageThere = true;
  resetInAppApkUpdateProgress();
});

async function offer(published: ApkUpdateManifest) {
  jest.spyOn(globalThis, 'fetch').mockImplementation(async (address) => {
    if (String(address).includes('manifest')) return Response.json(published);
    if (!isPackageThere) throw new TypeError('Network request failed');
    return new Response('the package');
  });
  await checkForApkUpdate({ force: true });
}

test('nobody is offered the build that they have', async () => {
  await offer({ ...manifest, latestBuildNumber: 40, latestVersion: '1.2.9' });
  await render(<UpdateBanner />);
  expect(screen.toJSON()).toBeNull();
});

test('an update that installs itself tells how it goes, and leads to the details', async () => {
  await offer(manifest);
  await render(<UpdateBanner />);
  fireEvent.press(screen.getByText('Korvel v1.3.0 will update automatically'));
  expect(mockPush).toHaveBeenCalledWith('/korvel/settings?tab=Updates');
  isPackageThere = false;
  await act(async () => void (await installApkUpdateInApp(manifest)));
  expect(screen.getByText('Automatic update needs attention · tap for details')).toBeTruthy();
  await screen.rerender(<UpdateBanner hasDetails={false} />);
  expect(screen.getByText('Automatic update needs attention')).toBeTruthy();
  expect(screen.queryByRole('button')).toBeNull();
});

test('a hardware store installs when it suits, and tries again after a failure', async () => {
  mockVertical = editionOf('hardware');
  isPackageThere = false;
  await offer(manifest);
  await render(<UpdateBanner />);
  const press = (label: string) => act(async () => void fireEvent.press(screen.getByText(label)));
  await press('Accept & install');
  expect(await screen.findByText(/^Update needs retry: ./)).toBeTruthy();
  expect(testAndroid.started()).toEqual([]);
  isPackageThere = true;
  await press('Retry update');
  expect(await screen.findByText('Dastro v1.3.0 is ready to install')).toBeTruthy();
  expect(testAndroid.started()).toHaveLength(1);
});
