import { FacadeVFS } from '@journeyapps/wa-sqlite/src/FacadeVFS.js';
import {
  SQLITE_CANTOPEN,
  SQLITE_FCNTL_PRAGMA,
  SQLITE_FCNTL_SYNC,
  SQLITE_FULL,
  SQLITE_IOERR_READ,
  SQLITE_IOERR_SHORT_READ,
  SQLITE_IOERR_WRITE,
  SQLITE_LOCK_NONE,
  SQLITE_NOTFOUND,
  SQLITE_OK,
  SQLITE_OPEN_MAIN_DB,
} from '@journeyapps/wa-sqlite/src/sqlite-constants.js';
import { isStorageFullError } from '@/platform/storage/storageErrors';
import { pageRange, pages } from './databasePages';

export const pageSize = 4096;

interface DatabaseFile {
  name: string;
  size: number;
  /** Pages that the engine has written since the last commit. */
  changed: Map<number, Uint8Array>;
  ahead: ReadAhead;
  storedSize: number;
  locked: boolean;
  durability: IDBTransactionDurability;
  failure: unknown;
}

/** Pages fetched with the one that was asked for: asking the browser costs more than what it then brings. */
interface ReadAhead {
  pages: Map<number, Uint8Array>;
  /** Where the last stretch ended. Whoever asks for that page reads on, and gets a longer stretch. */
  end: number;
  length: number;
}

const shortStretch = 4;
const longStretch = 64;
const keptAhead = 512;

const nothingAhead = (): ReadAhead => ({ pages: new Map(), end: -1, length: shortStretch });

async function readStoredSize(name: string): Promise<number> {
  const last = await pages.readOn((store) => store.openKeyCursor(pageRange(name, 0), 'prev'));
  return last ? ((last.key as [string, number])[1] + 1) * pageSize : 0;
}

async function readPage(
  { name, changed, ahead }: DatabaseFile,
  index: number,
): Promise<Uint8Array | undefined> {
  const known = changed.get(index) ?? ahead.pages.get(index);
  // The engine keeps what it has read.
  ahead.pages.delete(index);
  if (known) return known;
  ahead.length = index === ahead.end ? Math.min(ahead.length * 2, longStretch) : shortStretch;
  ahead.end = index + ahead.length;
  const stretch = IDBKeyRange.bound([name, index], [name, ahead.end], false, true);
  const [page, ...others] = await pages.readOn<Uint8Array[]>((store) => store.getAll(stretch));
  if (ahead.pages.size > keptAhead) ahead.pages.clear();
  for (const [place, other] of others.entries()) {
    // A changed page is stored as it was before the change.
    if (!changed.has(index + 1 + place)) ahead.pages.set(index + 1 + place, other);
  }
  return page;
}

/** Pages reach the browser's store with a commit, all in one of its own transactions: whole or not at all. */
async function commit(file: DatabaseFile): Promise<void> {
  if (file.changed.size === 0 && file.size === file.storedSize) return;
  await pages.write((store) => {
    if (file.size < file.storedSize) store.delete(pageRange(file.name, file.size / pageSize));
    for (const [index, page] of file.changed) {
      if (index * pageSize < file.size) store.put(page, [file.name, index]);
    }
    // The engine writes nothing for a new page that is free again by now, and yet reads it.
    for (let index = file.storedSize / pageSize; index < file.size / pageSize; index += 1) {
      if (!file.changed.has(index)) store.put(new Uint8Array(pageSize), [file.name, index]);
    }
  }, file.durability);
  file.changed.clear();
  file.storedSize = file.size;
}

function readText(argument: DataView, offset: number): string {
  const address = argument.getUint32(offset, true);
  if (!address) return '';
  const bytes = new Uint8Array(argument.buffer, address);
  return new TextDecoder().decode(bytes.slice(0, bytes.indexOf(0)));
}

/**
 * The engine's files, kept in the browser's IndexedDB page by page. It needs no journal of its own, since a commit
 * is one IndexedDB transaction. Tabs are kept apart by whoever calls the engine.
 */
export class DatabaseFiles extends FacadeVFS {
  readonly #open = new Map<number, DatabaseFile>();

  override hasAsyncMethod(name: string): boolean {
    return ['xOpen', 'xRead', 'xLock', 'xFileControl'].includes(name);
  }

  #file(id: number): DatabaseFile {
    const file = this.#open.get(id);
    if (!file) throw new Error('The engine asked for a file that is not open.');
    return file;
  }

  /** Why the last commit failed; the file then has to be closed and opened again. */
  failureOf(name: string): unknown {
    return [...this.#open.values()].find((file) => file.name === name)?.failure;
  }

  override async jOpen(name: string | null, id: number, flags: number, outFlags: DataView): Promise<number> {
    // Journals and everything temporary stay in the engine's memory.
    if (!name || !(flags & SQLITE_OPEN_MAIN_DB)) return SQLITE_CANTOPEN;
    const size = await readStoredSize(name);
    this.#open.set(id, {
      name,
      size,
      changed: new Map(),
      ahead: nothingAhead(),
      storedSize: size,
      locked: false,
      durability: 'strict',
      failure: undefined,
    });
    outFlags.setInt32(0, flags, true);
    return SQLITE_OK;
  }

  override jClose(id: number): number {
    this.#open.delete(id);
    return SQLITE_OK;
  }

  override jAccess(_name: string, _flags: number, out: DataView): number {
    out.setInt32(0, 0, true);
    return SQLITE_OK;
  }

  override async jRead(id: number, data: Uint8Array, offset: number): Promise<number> {
    const file = this.#file(id);
    const index = Math.floor(offset / pageSize);
    if (offset >= file.size) {
      data.fill(0);
      return SQLITE_IOERR_SHORT_READ;
    }
    try {
      const page = await readPage(file, index);
      if (!page && offset < file.storedSize) return SQLITE_IOERR_READ;
      if (!page) data.fill(0);
      else data.set(page.subarray(offset % pageSize, (offset % pageSize) + data.length));
      return SQLITE_OK;
    } catch {
      return SQLITE_IOERR_READ;
    }
  }

  override jWrite(id: number, data: Uint8Array, offset: number): number {
    const file = this.#file(id);
    if (file.failure) return SQLITE_OK;
    if (data.length !== pageSize || offset % pageSize !== 0) return SQLITE_IOERR_WRITE;
    file.changed.set(offset / pageSize, data.slice());
    file.ahead.pages.delete(offset / pageSize);
    file.size = Math.max(file.size, offset + pageSize);
    return SQLITE_OK;
  }

  override jTruncate(id: number, size: number): number {
    const file = this.#file(id);
    if (!file.failure) file.size = size;
    return SQLITE_OK;
  }

  override jFileSize(id: number, out: DataView): number {
    out.setBigInt64(0, BigInt(this.#file(id).size), true);
    return SQLITE_OK;
  }

  override async jLock(id: number, _type: number): Promise<number> {
    const file = this.#file(id);
    if (file.locked) return SQLITE_OK;
    // Another tab may have written since.
    file.ahead = nothingAhead();
    file.size = file.storedSize = await readStoredSize(file.name);
    file.locked = true;
    return SQLITE_OK;
  }

  override jUnlock(id: number, type: number): number {
    this.#file(id).locked = type !== SQLITE_LOCK_NONE;
    return SQLITE_OK;
  }

  override async jFileControl(id: number, operation: number, argument: DataView): Promise<number> {
    if (operation === SQLITE_FCNTL_PRAGMA) return this.#answerPragma(this.#file(id), argument);
    if (operation !== SQLITE_FCNTL_SYNC) return SQLITE_NOTFOUND;
    const file = this.#file(id);
    // After a failed commit the engine takes back its changes: nothing of them has been stored.
    if (file.failure) return SQLITE_OK;
    try {
      await commit(file);
      return SQLITE_OK;
    } catch (error) {
      file.failure = error;
      return isStorageFullError(error) ? SQLITE_FULL : SQLITE_IOERR_WRITE;
    }
  }

  #answerPragma(file: DatabaseFile, argument: DataView): number {
    const name = readText(argument, 4).toLowerCase();
    const value = readText(argument, 8).toLowerCase();
    if (name === 'synchronous' && value) {
      file.durability = ['0', '1', 'off', 'normal'].includes(value) ? 'relaxed' : 'strict';
    }
    // Stores ask for the journal that suits a phone; here the engine's memory is the only place for one.
    if (name === 'journal_mode' && value && value !== 'memory') {
      const text = new TextEncoder().encode('memory\0');
      const address = this._module._sqlite3_malloc(text.length);
      this._module.HEAPU8.set(text, address);
      argument.setUint32(0, address, true);
      return SQLITE_OK;
    }
    return SQLITE_NOTFOUND;
  }
}
