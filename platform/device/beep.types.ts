/** The sound that a page can make by itself. */
export interface Beep {
  /** False where it stays silent: a browser wants to be touched first. */
  play(): boolean;
  isSilenced(): boolean;
  /** Hears when it may sound, and when it may not any more. */
  subscribe(listener: () => void): () => void;
}
