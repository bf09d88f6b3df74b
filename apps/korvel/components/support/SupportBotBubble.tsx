// Stand-in: the support chat floats here, that far above the bottom edge.
export function SupportBotBubble(_props: { bottomOffset: number; routeKey: string }) {
  return null;
}
