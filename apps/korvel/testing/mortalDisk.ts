type Disk = typeof import('@/platform/storage/sqlite');

const forever = new Promise<never>(() => undefined);

/** The files of a device that can die at any moment: nothing that was under way goes on, and half a transaction is none. */
export function mortalDisk(disk: Disk) {
  let isDead = false;
  let die: (reason: Error) => void = () => undefined;
  const death = new Promise<never>((_, reject) => {
    die = reject;
  });
  death.catch(() => undefined);

  async function alive<T>(work: () => Promise<T>): Promise<T> {
    if (isDead) return forever;
    try {
      return await work();
    } finally {
      if (isDead) await forever;
    }
  }

  const openDatabase: Disk['openDatabase'] = async (name) => {
    const file = await alive(() => disk.openDatabase(name));
    return {
      run: (sql, params) => alive(() => file.run(sql, params)),
      all: (sql, params) => alive(() => file.all(sql, params)),
      first: (sql, params) => alive(() => file.first(sql, params)),
      script: (sql) => alive(() => file.script(sql)),
      runMany: (sql, rows) => alive(() => file.runMany(sql, rows)),
      close: () => alive(() => file.close()),
      transaction: (work) => alive(() => file.transaction((tx) => Promise.race([work(tx), death]))),
    };
  };

  return {
    disk: { ...disk, openDatabase },
    die() {
      isDead = true;
      die(new Error('The device has died.'));
    },
  };
}
