import { cloudProject } from './cloudProject';

/** The address of a picture that lies on this device, or in the address itself. */
const IS_HERE = /^(data:image\/|blob:|file:|content:|~)/i;
const store = cloudProject && `${cloudProject.address}/storage/v1/object/public/`;

/**
 * The address of a picture that a record names. None where it lies on another website: that would hear of every device that
 * shows it, and could show something else tomorrow.
 */
export const ownPicture = (uri: string | null | undefined): string | undefined =>
  uri && (IS_HERE.test(uri) || (store && uri.startsWith(store))) ? uri : undefined;
