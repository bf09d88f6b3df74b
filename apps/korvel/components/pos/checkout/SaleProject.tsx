import type { Ref } from 'react';
import {
  ProjectPickerSection,
  type TypedProject,
} from '@/apps/korvel/components/hardware/ProjectPickerSection';
import { usePosLocalState } from '@/apps/korvel/components/pos/usePosLocalState';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import type { BusinessVerticalId } from '@/apps/korvel/offline/workspace/types';
import { editionOf } from '@/apps/korvel/services/editions/businessVerticals';
import type { PosCart } from '@/apps/korvel/services/pos/cart/posCart';

interface SaleProjectProps {
  cart: PosCart;
  scope: BranchScope;
  vertical: BusinessVerticalId;
  typedIn?: Ref<TypedProject>;
}

/** The building job that the goods are for, where a shop sells for such jobs. */
export function SaleProject({ cart, scope, vertical, typedIn }: SaleProjectProps) {
  const { projectId, projectName = '', customerId, customerName, activeDraftId } = usePosLocalState(cart);
  if (!editionOf(vertical).sellsForProjects) return null;
  return (
    <ProjectPickerSection
      {...scope}
      typedIn={typedIn}
      selected={projectId ? { id: projectId, name: projectName } : null}
      customer={{ customerId, customerName }}
      onSelect={(project) => {
        // A new one is stored first, and the next customer may stand here by then.
        if (cart.view().activeDraftId !== activeDraftId) return;
        cart.setServing({ projectId: project?.id, projectName: project?.name });
      }}
    />
  );
}
