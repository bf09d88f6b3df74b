import { quotationRights } from '@/apps/korvel/offline/orders/quotations/quotationRights';
import { type StoredFileRecord, storedFiles } from '@/apps/korvel/offline/printing/fileRecords';
import { documents } from '@/apps/korvel/offline/printing/paperRecords';
import type { BusinessDocument } from '@/apps/korvel/offline/printing/types';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { isPractice } from '@/apps/korvel/offline/workspace/isPractice';
import { editionOf } from '@/apps/korvel/services/editions/businessVerticals';
import { isGDriveConfigured } from '@/apps/korvel/services/printing/google/googleAuthorization';
import { plenboDocumentRepository } from '@/apps/korvel/services/quotations/papers/plenboDocumentRepository';
import { whoMay } from '@/apps/korvel/services/session/rights/requireRight';
import { UserActionError } from '@/apps/korvel/services/support/userFacingErrors';
import { peekSelectedBusinessBranch } from '@/apps/korvel/services/workspace/selectedBusinessBranch';
import { info, remove } from '@/platform/storage/files';
import { plenboDriveDocumentService } from './plenboDriveDocumentService';
import { plenboGoogleDriveAuth } from './plenboGoogleDriveAuth';

// A paper whose file is here and that nobody has copied to the drive is waiting. Nothing else is written down.

const AT_ONCE = 20;
const FIRST_PAUSE_MS = 60_000;
const LONGEST_PAUSE_MS = 3_600_000;

const isUploaded = ({ events }: Pick<BusinessDocument, 'events'>): boolean =>
  events.some(({ kind }) => kind === 'uploaded');

const mark = (file: StoredFileRecord, uploadStatus: 'uploaded' | 'failed', lastError?: string) =>
  storedFiles.save([
    { ...file, uploadStatus, metadata: { ...file.metadata, lastError, triedAt: new Date().toISOString() } },
  ]);

const fileOfPaper = ({ businessId, id }: Pick<BusinessDocument, 'businessId' | 'id'>) =>
  storedFiles.get({ businessId }, `paper-${id}`);

/** "waiting": for the next contact. Undefined: nobody copies it from here. */
export type CopyInDrive = 'copied' | 'waiting' | 'failed' | undefined;

/** Whether each of them has its copy, as far as this device knows. */
export async function copiesOf(papers: readonly BusinessDocument[]): Promise<CopyInDrive[]> {
  const isConnected = isGDriveConfigured() && (await plenboGoogleDriveAuth.connected());
  return Promise.all(
    papers.map(async (paper) => {
      if (isUploaded(paper)) return 'copied';
      const file = isConnected ? await fileOfPaper(paper) : undefined;
      return file && (file.uploadStatus === 'failed' ? 'failed' : 'waiting');
    }),
  );
}

/** Made anew where a device has lost it. That takes all layouts, which the app can do without at its start. */
async function fileHere(paper: BusinessDocument): Promise<string | undefined> {
  const { localUri } = (await fileOfPaper(paper)) ?? {};
  if (localUri && (await info(localUri)).size > 0) return localUri;
  const { plenboQuotationOutputService } = await import(
    '@/apps/korvel/services/quotations/papers/plenboQuotationOutputService'
  );
  return (await plenboQuotationOutputService.file(paper)) ?? undefined;
}

/** Fails with the reason, which the notifications tell as well. */
export async function uploadPaper(paper: BusinessDocument): Promise<void> {
  const { businessId, id } = paper;
  if (isPractice(businessId)) throw new UserActionError('Nothing leaves the practice shop.');
  const localFileRef = await fileHere(paper);
  const file = await fileOfPaper(paper);
  try {
    if (!isUploaded(paper)) {
      const stored = await plenboDriveDocumentService.upload({ ...paper, localFileRef });
      await plenboDocumentRepository.addEvent({ businessId }, id, 'uploaded', { ...stored });
    }
    if (file) await mark(file, 'uploaded');
  } catch (error) {
    if (file) await mark(file, 'failed', error instanceof Error ? error.message : String(error));
    throw error;
  }
}

/** Forgets the file of a paper that another device has deleted. */
async function forget(file: StoredFileRecord): Promise<void> {
  await storedFiles.remove(file, [file.id]);
  if (file.localUri) await remove(file.localUri).catch(() => undefined);
}

let running: Promise<void> | undefined;
let pause = 0;
let notBefore = 0;

async function uploadAll({ businessId, branchId }: BranchScope): Promise<void> {
  const waiting = await storedFiles.find(
    { businessId, branchId },
    {
      where: `owner_type = 'document' AND upload_status IN ('metadata_only', 'failed') AND status = 'active'
        AND id = 'paper-' || owner_id`,
      // Files that have failed let all others go first: one that never works would end each round before
      // them.
      order: "coalesce(json_extract(value, '$.metadata.triedAt'), ''), created_at",
      limit: AT_ONCE,
    },
  );
  if (waiting.length === 0 || !(await plenboGoogleDriveAuth.connected())) return;
  if (!(await whoMay(quotationRights.write)) && !(await whoMay(quotationRights.collect))) return;
  for (const file of waiting) {
    const paper = await documents.get({ businessId }, file.ownerId ?? '');
    if (paper) await uploadPaper(paper);
    else await forget(file);
  }
}

/** Uploads papers with each contact. What fails is tried again later, and less and less often. */
export function uploadWaitingPapers(): Promise<void> {
  const place = peekSelectedBusinessBranch();
  if (!place?.businessVertical || !editionOf(place.businessVertical).quotesOnPaper) return Promise.resolve();
  if (isPractice(place.businessId)) return Promise.resolve();
  if (Date.now() < notBefore) return Promise.resolve();
  running ??= uploadAll(place)
    .then(
      () => {
        pause = 0;
      },
      () => {
        pause = Math.min(LONGEST_PAUSE_MS, pause * 2 || FIRST_PAUSE_MS);
        notBefore = Date.now() + pause;
      },
    )
    .finally(() => {
      running = undefined;
    });
  return running;
}
