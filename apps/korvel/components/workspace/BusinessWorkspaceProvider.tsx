import { createContext, type ReactNode, useContext } from 'react';
import {
  type BusinessVertical,
  getBusinessVertical,
} from '@/apps/korvel/services/workspace/businessVerticals';

export interface WorkspaceContext {
  businessId: string;
  branchId: string;
  businessName: string;
  vertical: BusinessVertical;
  /** No vertical is known yet: write nothing under the one given here. */
  loading: boolean;
  /** Reads the device's selection and the business's profile again. */
  refreshWorkspace: () => void;
}

const BusinessWorkspace = createContext<WorkspaceContext>({
  businessId: 'local-business',
  branchId: 'main-branch',
  businessName: 'Korvel',
  vertical: getBusinessVertical(undefined),
  loading: true,
  refreshWorkspace: () => {},
});

export function useBusinessWorkspace(): WorkspaceContext {
  return useContext(BusinessWorkspace);
}

export function BusinessWorkspaceProvider({ children }: { children: ReactNode }) {
  return <BusinessWorkspace value={useBusinessWorkspace()}>{children}</BusinessWorkspace>;
}
