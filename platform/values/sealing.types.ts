/** Makes a text unreadable, and notices whatever is altered in it. */
export interface Sealing {
  /** The key has 64 hexadecimal digits. No two texts may have one number under the same key. */
  seal(text: string, key: string, number: number): Promise<string>;
  /** Rejects what was not sealed in this way. */
  unseal(sealed: string, key: string, number: number): Promise<string>;
}
