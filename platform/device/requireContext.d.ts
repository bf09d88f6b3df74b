// The bundler's own, which Node's types know nothing of.
declare namespace NodeJS {
  interface Require {
    /** Every module of a folder whose name fits the pattern. All three have to be written out in the call. */
    context(
      folder: string,
      withFolders: boolean,
      pattern: RegExp,
    ): { keys(): string[]; (key: string): unknown };
  }
}
