/** Runs tasks one after the other, in call order; a failed one holds up nobody. */
export function createTaskQueue(): <T>(task: () => T | Promise<T>) => Promise<T> {
  let last: Promise<unknown> = Promise.resolve();
  return (task) => {
    const result = last.then(task);
    last = result.catch(() => undefined);
    return result;
  };
}

/** One queue for each name, kept only while it has work. */
export function createNamedQueues(): <T>(name: string, task: () => Promise<T>) => Promise<T> {
  const queues = new Map<string, { run: ReturnType<typeof createTaskQueue>; waiting: number }>();
  return async (name, task) => {
    const queue = queues.get(name) ?? { run: createTaskQueue(), waiting: 0 };
    queues.set(name, queue);
    queue.waiting += 1;
    try {
      return await queue.run(task);
    } finally {
      queue.waiting -= 1;
      if (queue.waiting === 0) queues.delete(name);
    }
  };
}
