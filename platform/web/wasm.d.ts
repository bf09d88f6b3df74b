declare module '*.wasm' {
  /** The address from which the page loads the file. */
  const address: string;
  export default address;
}
