import { FileReviewModal } from '@/apps/korvel/components/imports/FileReviewModal';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import type { FileResult } from '@/apps/korvel/services/imports/fileImport';
import { setupImport } from '@/apps/korvel/services/setupImport/setupImport';
import {
  type SetupImportBatch,
  setupImportService,
} from '@/apps/korvel/services/setupImport/setupImportService';
import { SETUP_SCOPES } from '@/apps/korvel/services/setupImport/setupScopes';

export interface ReviewSetupModalProps {
  branch: BranchScope;
  batch: SetupImportBatch;
  onApproved: (result: FileResult) => void;
  onClose: () => void;
}

/** Shows what somebody else has prepared, as the owner's own file is shown. */
export const ReviewSetupModal = ({ branch, batch, onApproved, onClose }: ReviewSetupModalProps) => (
  <FileReviewModal
    title="Approve reviewed import?"
    fileName={batch.source_filename}
    saveLabel="Approve & import"
    open={async () =>
      setupImport(
        branch,
        { name: batch.source_filename, rows: await setupImportService.review(branch, batch.id) },
        SETUP_SCOPES.map(([scope]) => scope),
      )
    }
    save={(_, choices, saving) => setupImportService.approve(branch, batch, choices, saving)}
    onSaved={onApproved}
    onClose={onClose}
  />
);
