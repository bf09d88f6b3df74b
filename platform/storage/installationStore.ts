// Only a browser needs a second place for its installation id: a phone has its secure store.

export const idbGet = async (_key: string): Promise<string | null> => null;

export const idbSet = async (_key: string, _value: string): Promise<void> => undefined;
