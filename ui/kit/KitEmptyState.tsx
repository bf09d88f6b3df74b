export interface KitEmptyStateProps {
  title: string;
  subtitle?: string;
}

export function KitEmptyState(_props: KitEmptyStateProps) {
  return null;
}
