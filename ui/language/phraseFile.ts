/** The phrases of one domain, from English to Filipino. */
export interface PhraseFile {
  /** Texts asked for by a key: key → [English, Filipino]. */
  keyed?: Readonly<Record<string, readonly [english: string, filipino: string]>>;
  /** Texts that screens write in English: English → Filipino. */
  phrases?: Readonly<Record<string, string>>;
}
