/** A phone has the code of every screen from the start. */
export function loadRouteCode(_address: string): Promise<void> | null {
  return null;
}
