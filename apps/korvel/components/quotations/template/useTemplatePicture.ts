import { templatePicture } from '@/apps/korvel/services/quotations/papers/branchTemplates';
import { notify } from '@/platform/device/dialogs';
import { pickImage } from '@/platform/paper/images';
import { useAction } from '@/ui/useAction';

/** Chooses a logo or a scanned signature, as a template takes it. */
export function useTemplatePicture(kind: 'logo' | 'signature', onPicked: (picture: string) => void) {
  const { action, act } = useAction<'pick'>(() =>
    notify('Upload failed', 'The picture could not be opened. Please try another one.'),
  );
  return {
    isBusy: action !== null,
    pick: () =>
      act('pick', async () => {
        const picked = await pickImage({ source: 'library' });
        if (picked.status === 'picked') onPicked(await templatePicture(picked.image.uri, kind));
      }),
  };
}
