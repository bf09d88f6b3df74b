import { callerClient } from './clients.ts';

/** Asks with the rights of whoever called. What they may not do is a refusal, which they read. */
export async function askAsCaller(request: Request, procedure: string, given: object): Promise<unknown> {
  const { data, error } = await callerClient(request).rpc(procedure, given);
  if (error?.code === '42501') return { error: error.message };
  if (error) throw new Error(error.message);
  return data;
}
