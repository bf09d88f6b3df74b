import Ellipsis from 'lucide-react-native/icons/ellipsis';
import { useWindowDimensions, View } from 'react-native';
import { VisitRow } from '@/apps/korvel/components/clinic/VisitRow';
import type { Visit } from '@/apps/korvel/services/clinic/visit';
import type { ClinicDays } from '@/apps/korvel/services/clinic/visits';
import { fillText } from '@/platform/values/filledText';
import { atoms } from '@/ui/atoms';
import { KitButton } from '@/ui/kit/KitButton';
import { KitIconButton } from '@/ui/kit/KitIconButton';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { breakpoints, colors } from '@/ui/tokens';
import type { VisitActs } from './useVisitActs';

interface VisitListProps {
  visits: readonly Visit[];
  clashes?: ClinicDays['clashes'];
  acts: VisitActs;
  /** The first step that is due is what the desk does now. */
  leads?: boolean;
  isDetailed?: boolean;
}

export function VisitList({ visits, clashes, acts, leads = false, isDetailed }: VisitListProps) {
  // A phone has room for one button: the rest is behind a tap on the visit.
  const isNarrow = useWindowDimensions().width < breakpoints.mobile;
  const say = useVisibleText();
  const first = leads ? visits.find(acts.nextOf) : undefined;
  return visits.map((visit) => {
    const next = acts.nextOf(visit);
    return (
      <VisitRow
        key={visit.id}
        visit={visit}
        isDetailed={isDetailed}
        clashes={clashes?.get(visit.id)}
        onOpen={() => acts.showMore(visit)}
        act={
          <View style={atoms.line}>
            {next ? (
              <KitButton
                tone={visit === first ? 'primary' : 'secondary'}
                label={next.label}
                accessibilityLabel={fillText('{act}: {name}', {
                  act: say(next.label),
                  name: visit.patientName,
                })}
                busy={acts.moving === visit.id}
                disabled={acts.moving !== null}
                onPress={next.onPress}
              />
            ) : null}
            {isNarrow ? null : (
              <KitIconButton
                aria-label={fillText('More for {name}', { name: visit.patientName })}
                icon={<Ellipsis size={20} color={colors.text} />}
                onPress={() => acts.showMore(visit)}
              />
            )}
          </View>
        }
      />
    );
  });
}
