export function runKorvelTileTransition(_route: string, navigate: () => void): void {
  navigate();
}
export function markKorvelTileTransitionReady(_route: string): void {}
