import type { Sender } from '@/apps/korvel/offline/store/branchOwned';
import { fillText } from '@/platform/values/filledText';

/** Whose login brought a record to the cloud, unless it is that of the person whom the record names. */
export function sentThrough(sender: Sender | undefined, named: string | undefined): string | undefined {
  const { id, name } = sender?.handedInBy ?? sender ?? {};
  return name && id !== named ? fillText('Sent through the login of {name}', { name }) : undefined;
}
