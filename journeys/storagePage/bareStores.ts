// IndexedDB and SQLite without anything of the app around them: what its stores are measured against.

let database: Promise<IDBDatabase> | undefined;

function openDatabase(): Promise<IDBDatabase> {
  return new Promise((resolve, reject) => {
    const request = indexedDB.open('bare-key-value', 1);
    request.onupgradeneeded = () => request.result.createObjectStore('values');
    request.onsuccess = () => resolve(request.result);
    request.onerror = () => reject(request.error);
  });
}

let worker: Worker | undefined;

const bareStores = {
  async put(key: string, value: string): Promise<void> {
    database ??= openDatabase();
    const transaction = (await database).transaction('values', 'readwrite');
    transaction.objectStore('values').put(value, key);
    await new Promise((resolve, reject) => {
      transaction.oncomplete = resolve;
      transaction.onabort = () => reject(transaction.error);
    });
  },

  async get(key: string): Promise<string> {
    database ??= openDatabase();
    const request = (await database).transaction('values').objectStore('values').get(key);
    await new Promise((resolve, reject) => {
      request.onsuccess = resolve;
      request.onerror = () => reject(request.error);
    });
    return request.result;
  },

  sqlite(sql: string, rows: string[][], asOne: boolean): Promise<void> {
    worker ??= new Worker(new URL('./bareSqliteWorker', window.location.href));
    const target = worker;
    return new Promise((resolve, reject) => {
      target.onmessage = () => resolve();
      target.onerror = (event) => reject(new Error(event.message));
      target.postMessage({ sql, rows, asOne });
    });
  },
};

export type BareStores = typeof bareStores;

Object.assign(globalThis, { bareStores });
