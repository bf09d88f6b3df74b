export function LandingScreen(_props: { onPress: () => void }) {
  return null;
}
