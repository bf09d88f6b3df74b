import { View } from 'react-native';
import { Chapter, Row, Specimen } from '@/ui/gallery/Specimen';
import { KorvelDreamyLoader } from './KorvelDreamyLoader';
import { KorvelLoader } from './KorvelLoader';

/** Shows in the gallery what people see while a screen opens. */
export function LoaderSpecimens() {
  return (
    <Chapter title="Loaders">
      <Row>
        <Specimen name="A screen">
          <View style={{ width: 340, height: 420 }}>
            <KorvelDreamyLoader route="/korvel/pos" />
          </View>
        </Specimen>
        <Specimen name="A part of it">
          <View style={{ width: 340, height: 420 }}>
            <KorvelLoader module="inventory" />
          </View>
        </Specimen>
      </Row>
    </Chapter>
  );
}
