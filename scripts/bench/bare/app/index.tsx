import { Text } from 'react-native';

export default function BarePage() {
  return <Text testID="bare-page">Bare page</Text>;
}
