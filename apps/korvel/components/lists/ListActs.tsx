import Plus from 'lucide-react-native/icons/plus';
import { type StyleProp, View, type ViewStyle } from 'react-native';
import { useGuidedTarget } from '@/ui/context/guidedWalkthrough';
import type { LineIcon } from '@/ui/icons/lineIcons';
import { KitButton } from '@/ui/kit/KitButton';
import { KitIconButton } from '@/ui/kit/KitIconButton';
import { colors } from '@/ui/tokens';

export interface ListAct {
  label: string;
  /** A plus, unless given. */
  icon?: LineIcon;
  onPress: () => void;
  /** The name by which lessons point at the button. */
  guidedTarget?: string;
}

export interface ListActsProps {
  acts: readonly ListAct[];
  /** The buttons have no words. */
  isNarrow?: boolean;
  /** The style of each button. */
  style?: StyleProp<ViewStyle>;
}

/** The buttons that put records into a list. The first one is the commonest. */
export const ListActs = ({ acts, ...rest }: ListActsProps) =>
  acts.map((act, index) => <Act key={act.label} act={act} isFirst={index === 0} {...rest} />);

function Act({
  act: { label, icon: Icon = Plus, onPress, guidedTarget = '' },
  isFirst,
  isNarrow = false,
  style,
}: Omit<ListActsProps, 'acts'> & { act: ListAct; isFirst: boolean }) {
  const { ref, onLayout } = useGuidedTarget(guidedTarget);
  const ink = isFirst ? colors.textOnBrand : colors.brandDark;
  return (
    <View ref={ref} onLayout={onLayout} style={style}>
      {isNarrow ? (
        <KitIconButton
          isFilled={isFirst}
          aria-label={label}
          icon={<Icon size={22} color={ink} />}
          onPress={onPress}
        />
      ) : (
        <KitButton
          tone={isFirst ? 'primary' : 'secondary'}
          label={label}
          icon={<Icon size={18} color={ink} />}
          onPress={onPress}
          style={style && { flex: 1 }}
        />
      )}
    </View>
  );
}
