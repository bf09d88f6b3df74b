import Svg from 'react-native-svg';

export type HardwareDetailIconKind =
  | 'eye'
  | 'print'
  | 'play'
  | 'more'
  | 'edit'
  | 'trash'
  | 'close'
  | 'chevronDown'
  | 'chevronRight'
  | 'lock'
  | 'sales'
  | 'dealer'
  | 'customer'
  | 'delivery'
  | 'pickup'
  | 'cutting'
  | 'owner'
  | 'payslip'
  | 'salesChart'
  | 'inventory'
  | 'inStock'
  | 'lowStock'
  | 'outStock'
  | 'attendance'
  | 'checkbox'
  | 'check'
  | 'userPlus'
  | 'import'
  | 'export'
  | 'reports'
  | 'support'
  | 'bolt'
  | 'search'
  | 'image';

export interface HardwareDetailIconProps {
  kind: HardwareDetailIconKind;
  size?: number;
  color?: string;
}

export function HardwareDetailIcon({ size = 24 }: HardwareDetailIconProps) {
  return <Svg width={size} height={size} viewBox="0 0 24 24" />;
}
