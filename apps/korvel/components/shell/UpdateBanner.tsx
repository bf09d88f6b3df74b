// Stand-in: no update is ever offered yet.
export function UpdateBanner() {
  return null;
}
