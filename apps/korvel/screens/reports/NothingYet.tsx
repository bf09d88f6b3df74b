import { pushRoute } from '@/apps/korvel/components/shell/openRoute';
import { KitEmptyState } from '@/ui/kit/KitEmptyState';
import { KitSectionCard } from '@/ui/kit/KitSectionCard';

export interface NothingYetProps {
  title: string;
  subtitle?: string;
  /** The page where the first one is made. */
  route: string;
  label: string;
}

/** Stands in place of a page full of zeros. */
export const NothingYet = ({ title, subtitle, route, label }: NothingYetProps) => (
  <KitSectionCard>
    <KitEmptyState
      title={title}
      subtitle={subtitle}
      action={{ label, onPress: () => void pushRoute(route) }}
    />
  </KitSectionCard>
);
