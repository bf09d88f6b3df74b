import * as images from '@/platform/paper/images';
import { shareFile } from '@/platform/paper/share';
import * as files from '@/platform/storage/files';

const device = { files, images, shareFile };

export type Device = typeof device;

Object.assign(globalThis, { device });
