import { Chapter, Specimen } from '@/ui/gallery/Specimen';
import { moduleColors } from '@/ui/tokens';
import { Bars } from './Bars';
import { CompareBars } from './CompareBars';
import { Ring } from './Ring';

const days = Array.from({ length: 30 }, (_, index) => ({
  key: String(index),
  label: `10/${index + 1}`,
  value: index === 13 ? 0 : 5000 + ((index * 3371) % 7000),
}));
const { pos, reports } = moduleColors;

export function ChartSpecimens() {
  return (
    <Chapter title="Charts">
      <Specimen name="Ring">
        <Ring
          name="Sales"
          parts={[
            { label: 'Cash', value: 5300, color: pos.primary },
            { label: 'GCash', value: 2600, color: reports.primary },
          ]}
        />
      </Specimen>
      <Specimen name="Bars">
        <Bars name="Sales" bars={days} color={reports.border} strongColor={reports.dark} />
      </Specimen>
      <Specimen name="CompareBars">
        <CompareBars
          parts={[
            { label: 'Sales', value: 207_700, color: reports.dark },
            { label: 'Cost', value: 168_200, color: reports.primary },
          ]}
        />
      </Specimen>
    </Chapter>
  );
}
