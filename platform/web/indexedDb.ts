/** One object store of a browser database, opened when first used. */
export interface ObjectStore {
  read<T>(request: (store: IDBObjectStore) => IDBRequest<T>): Promise<T>;
  /**
   * For whoever reads one thing after the other: asked at once with the answer before, it costs a third of a `read`. One that
   * fails takes those along that were asked beside it.
   */
  readOn<T>(request: (store: IDBObjectStore) => IDBRequest<T>): Promise<T>;
  /** Several at once, all from the same moment. */
  readMany<T>(requests: (store: IDBObjectStore) => Array<IDBRequest<T>>): Promise<T[]>;
  /** All requests that the work makes, or none: it must make them without waiting for anything else. */
  write(work: (store: IDBObjectStore) => void, durability?: IDBTransactionDurability): Promise<void>;
}

function settle<T>(request: IDBRequest<T>): Promise<T> {
  return new Promise((resolve, reject) => {
    request.onsuccess = () => resolve(request.result);
    request.onerror = () => reject(request.error);
  });
}

/** `early` is the database as the page's head has opened it; nothing where it could not. */
export function openObjectStore(
  databaseName: string,
  storeName: string,
  early?: Promise<IDBDatabase | undefined>,
): ObjectStore {
  let opening: Promise<IDBDatabase> | undefined;
  let lastReading: IDBTransaction | undefined;

  function ask(): Promise<IDBDatabase> {
    const request = indexedDB.open(databaseName, 1);
    request.onupgradeneeded = () => {
      request.result.createObjectStore(storeName);
    };
    return settle(request);
  }

  async function open(): Promise<IDBDatabase> {
    const known = early?.catch(() => undefined);
    early = undefined;
    const database = (await known) ?? (await ask());
    const forget = () => {
      opening = undefined;
    };
    // The browser closes databases by itself, for example when the user clears the site's data.
    database.onclose = forget;
    database.onversionchange = () => {
      database.close();
      forget();
    };
    return database;
  }

  function database(): Promise<IDBDatabase> {
    opening ??= open().catch((error: unknown) => {
      opening = undefined;
      throw error;
    });
    return opening;
  }

  async function start(
    mode: IDBTransactionMode,
    durability: IDBTransactionDurability = 'default',
  ): Promise<IDBTransaction> {
    try {
      return (await database()).transaction(storeName, mode, { durability });
    } catch (error) {
      // Closed between two uses: the second opening stands.
      if (!(error instanceof DOMException) || error.name !== 'InvalidStateError') throw error;
      opening = undefined;
      return (await database()).transaction(storeName, mode, { durability });
    }
  }

  return {
    async read(request) {
      const transaction = await start('readonly');
      return settle(request(transaction.objectStore(storeName)));
    },
    async readOn(request) {
      try {
        if (lastReading) return settle(request(lastReading.objectStore(storeName)));
      } catch {
        // It has ended, as it does once nobody asks anything in the moment of an answer.
      }
      lastReading = await start('readonly');
      return settle(request(lastReading.objectStore(storeName)));
    },
    async readMany(requests) {
      const transaction = await start('readonly');
      return Promise.all(requests(transaction.objectStore(storeName)).map(settle));
    },
    async write(work, durability) {
      const transaction = await start('readwrite', durability);
      const done = new Promise<void>((resolve, reject) => {
        transaction.oncomplete = () => resolve();
        transaction.onabort = () => reject(transaction.error ?? new Error('The browser stored nothing.'));
      });
      try {
        work(transaction.objectStore(storeName));
      } catch (error) {
        transaction.abort();
        await done.catch(() => undefined);
        throw error;
      }
      await done;
    },
  };
}
