import * as files from '@/platform/files';
import * as images from '@/platform/images';
import { shareFile } from '@/platform/share';

const device = { files, images, shareFile };

export type Device = typeof device;

Object.assign(globalThis, { device });
