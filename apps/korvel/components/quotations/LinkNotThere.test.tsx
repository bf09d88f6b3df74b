import { screen, waitFor } from '@testing-library/react-native';
import { publicLinks } from '@/apps/korvel/offline/printing/paperRecords';
import { within } from '@/apps/korvel/offline/store/businessFile';
import { removeWaiting } from '@/apps/korvel/offline/store/waitingRows';
import { openScreen } from '@/apps/korvel/testing/openScreen';
import { newUuid } from '@/platform/values/newUuid';
import { LinkNotThere } from './LinkNotThere';

test('a code that was made without a network leads nowhere until the cloud has its link', async () => {
  const [businessId, branchId, id] = [newUuid(), newUuid(), newUuid()];
  const link = { id, businessId, branchId, about: 'bill', recordId: newUuid(), token: newUuid() } as const;
  await publicLinks.save([{ ...link, createdAt: '2026-12-30', expiresAt: '2027-12-30', updatedAt: '' }]);
  await openScreen(<LinkNotThere businessId={businessId} linkId={id} />);
  const warning = /This link does not work yet/;
  await screen.findByText(warning, {}, { timeout: 6000 });
  await within(undefined, (together) => removeWaiting(publicLinks.name, [link], together));
  await waitFor(() => expect(screen.queryByText(warning)).toBeNull(), { timeout: 9000 });
});
