// Stand-in: errors outside rendering go to the platform's own handler.
export function KorvelRuntimeGuard() {
  return null;
}
