import {
  BadgeCheck,
  Coffee,
  Crown,
  Gift,
  type LineIcon,
  Percent,
  Sparkles,
  Star,
  Ticket,
  Truck,
  Utensils,
  Wrench,
} from '@/ui/icons/lineIcons';

const ICONS: Readonly<Record<string, LineIcon>> = {
  gift: Gift,
  discount: Percent,
  delivery: Truck,
  drink: Coffee,
  meal: Utensils,
  service: Wrench,
  priority: BadgeCheck,
  crown: Crown,
  star: Star,
  ticket: Ticket,
};

export const REWARD_ICONS: readonly string[] = Object.keys(ICONS);

export function RewardIcon({
  icon,
  size = 18,
  color = '#8A6515',
}: {
  icon: string;
  size?: number;
  color?: string;
}) {
  const Icon = ICONS[icon] ?? Sparkles;
  return <Icon size={size} color={color} strokeWidth={2} />;
}
