// Stand-in: the app does not look for updates yet.
export function ApkUpdateCoordinator() {
  return null;
}
