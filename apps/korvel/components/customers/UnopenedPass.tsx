import type { Loaded } from '@/apps/korvel/components/sync/useLoaded';
import { KitEmptyState } from '@/ui/kit/KitEmptyState';
import { LoadingSpinner } from '@/ui/lists/LoadingSpinner';
import { PublicPage } from './PublicPage';

export interface UnopenedPassProps {
  pass: Loaded<unknown>;
  /** Said when nobody has this link. */
  missing: { title: string; subtitle: string };
  /** Said when nothing answered. */
  failure: string;
}

/** Stands for a public page until it can be shown, or says why it cannot. */
export function UnopenedPass({ pass, missing, failure }: UnopenedPassProps) {
  return (
    <PublicPage>
      {pass.value ? (
        <KitEmptyState {...missing} />
      ) : pass.state === 'failed' ? (
        <KitEmptyState
          title={failure}
          subtitle="Check your connection."
          action={{ label: 'Try again', onPress: pass.again }}
        />
      ) : (
        <LoadingSpinner />
      )}
    </PublicPage>
  );
}
