import { StyleSheet, View } from 'react-native';
import { KorvelDreamyLoader } from './KorvelDreamyLoader';

export function KorvelLoadingScreen() {
  return (
    <View style={styles.screen}>
      <KorvelDreamyLoader route="/korvel/dashboard" showLabel={false} />
    </View>
  );
}

const styles = StyleSheet.create({ screen: { flex: 1 } });
