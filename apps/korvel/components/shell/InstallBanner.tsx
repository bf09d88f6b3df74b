// Stand-in: the browser's own offer to install is the only one.
export function InstallBanner() {
  return null;
}
