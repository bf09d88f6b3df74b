declare module '@journeyapps/wa-sqlite/src/FacadeVFS.js' {
  import { Base } from '@journeyapps/wa-sqlite/src/VFS.js';

  type Answer = number | Promise<number>;

  /** The engine's calls for files, with JavaScript's own kinds of arguments. */
  export class FacadeVFS extends Base {
    _module: { HEAPU8: Uint8Array; _sqlite3_malloc(size: number): number };
    jOpen(name: string | null, file: number, flags: number, outFlags: DataView): Answer;
    jDelete(name: string, syncDirectory: number): Answer;
    jAccess(name: string, flags: number, out: DataView): Answer;
    jClose(file: number): Answer;
    jRead(file: number, data: Uint8Array, offset: number): Answer;
    jWrite(file: number, data: Uint8Array, offset: number): Answer;
    jTruncate(file: number, size: number): Answer;
    jSync(file: number, flags: number): Answer;
    jFileSize(file: number, out: DataView): Answer;
    jLock(file: number, type: number): Answer;
    jUnlock(file: number, type: number): Answer;
    jFileControl(file: number, operation: number, argument: DataView): Answer;
    jDeviceCharacteristics(file: number): Answer;
  }
}

declare module '*.wasm' {
  /** The address from which the page loads the file. */
  const address: string;
  export default address;
}

declare module '@dxos/wa-sqlite/dist/*.mjs' {
  const createModule: typeof import('@journeyapps/wa-sqlite/dist/wa-sqlite-async.mjs').default;
  export default createModule;
}
