import type { ReactNode } from 'react';
import { Image, type ImageSourcePropType, StyleSheet, View } from 'react-native';
import { AppText } from '@/ui/AppText';
import {
  HardwareDetailIcon,
  type HardwareDetailIconKind,
  hardwareDetailIconKinds,
} from '@/ui/icons/HardwareDetailIcon';
import * as lineIcons from '@/ui/icons/lineIcons';
import { colors } from '@/ui/tokens';
import { Chapter, Row, Specimen } from './Specimen';

const logos: Record<string, ImageSourcePropType> = {
  korvel: require('@/assets/logos/korvel.png'),
  retail: require('@/assets/logos/retail.png'),
  cafe: require('@/assets/logos/cafe.png'),
  resto: require('@/assets/logos/resto.png'),
  hardware: require('@/assets/logos/hardware.png'),
  fitness: require('@/assets/logos/fitness.png'),
  clinic: require('@/assets/logos/clinic.png'),
  laundry: require('@/assets/logos/laundry.png'),
  salon: require('@/assets/logos/salon.png'),
  duvozoz: require('@/assets/logos/duvozoz.png'),
  lawfirm: require('@/assets/logos/lawfirm.png'),
};

function Cell({ name, children }: { name: string; children: ReactNode }) {
  return (
    <View style={styles.cell}>
      {children}
      <AppText translate={false} numberOfLines={1} style={styles.name}>
        {name}
      </AppText>
    </View>
  );
}

export function PictureSpecimens() {
  return (
    <Chapter title="Pictures">
      <Specimen name="Logos">
        <Row>
          {Object.entries(logos).map(([name, logo]) => (
            <Cell key={name} name={name}>
              <Image source={logo} style={styles.logo} aria-label={name} />
            </Cell>
          ))}
        </Row>
      </Specimen>
      <Specimen name="Line icons">
        <Row>
          {Object.entries(lineIcons).map(([name, Icon]) => (
            <Cell key={name} name={name}>
              <Icon size={24} color={colors.brandDark} />
            </Cell>
          ))}
        </Row>
      </Specimen>
      <Specimen name="Detail icons">
        <Row>
          {hardwareDetailIconKinds.map((kind: HardwareDetailIconKind) => (
            <Cell key={kind} name={kind}>
              <HardwareDetailIcon kind={kind} size={32} />
            </Cell>
          ))}
        </Row>
      </Specimen>
    </Chapter>
  );
}

const styles = StyleSheet.create({
  cell: { width: 72, alignItems: 'center', gap: 4 },
  name: { color: colors.textMuted, fontSize: 9, lineHeight: 12 },
  logo: { width: 64, height: 64 },
});
