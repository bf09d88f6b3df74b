import { Link } from 'expo-router';
import { StyleSheet, View } from 'react-native';
import { AppText } from '@/ui/AppText';
import { fontWeight } from '@/ui/tokens';

export function LegalLinksRow() {
  return (
    <View style={styles.row}>
      <Link push href="/privacy">
        <AppText muted style={styles.link}>
          Privacy Policy
        </AppText>
      </Link>
      <AppText muted aria-hidden>
        ·
      </AppText>
      <Link push href="/terms">
        <AppText muted style={styles.link}>
          Terms of Service
        </AppText>
      </Link>
    </View>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', justifyContent: 'center', gap: 10 },
  link: { paddingVertical: 8, fontSize: 12.5, fontWeight: fontWeight.medium },
});
