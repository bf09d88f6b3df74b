/*
 * Copies the local PDF of a paper to Google Drive and answers with a link after a search has found
 * the copy there. `upload` takes a token, hashes the file and lets `verifiedCopy` look for a copy
 * with the same document id, hash and size; one that is found is the answer, and nothing is sent.
 * Otherwise it settles the folders, opens a resumable upload, sends the bytes and runs the same
 * search again. It keeps no state between calls, and a step that fails throws, so the caller has
 * to record the outcome.
 */
import type { BusinessDocument } from '@/apps/korvel/offline/printing/types';
import {
  driveFetch,
  driveFolder,
  driveGet,
  quoted,
} from '@/apps/korvel/services/printing/google/googleDrive';
import { request } from '@/platform/cloud/http';
import { info, readBytes, sha256 } from '@/platform/storage/files';
import { plenboGoogleDriveAuth } from './plenboGoogleDriveAuth';

const FOLDER = 'Plenbo Documents';
/**
 * Both the search and the upload ask for these. `verifiedCopy` compares `size` and
 * `appProperties`: without either in this list no copy would ever match.
 */
const FIELDS = 'id,name,mimeType,size,webViewLink,appProperties';
const PDF = 'application/pdf';
/** A long quotation with pictures, over a farm's line. */
const UPLOAD_MS = 180_000;

export interface PlenboDriveUploadResult {
  fileId: string;
  secureLink: string;
  filename: string;
  mimeType: string;
  size: number;
  verifiedAt: string;
}

interface DriveCopy {
  id: string;
  name: string;
  mimeType: string;
  /**
   * Drive gives sizes as text, so they are turned into numbers before they are compared.
   */
  size?: string;
  webViewLink?: string;
  appProperties?: Readonly<Record<string, string>>;
}

export type PaperWithFile = BusinessDocument & { localFileRef?: string };

/** The copy of just this file, which an earlier try may have left there. */
async function verifiedCopy(
  token: string,
  { id }: BusinessDocument,
  { contentHash, size }: { contentHash: string; size: number },
): Promise<PlenboDriveUploadResult | undefined> {
  // The query goes by document id, and a copy in the bin does not count. One document may have
  // several copies, as a PDF that was made anew has another hash under the same id, so hash and
  // size are compared below.
  const { files = [] } = await driveGet<{ files?: DriveCopy[] }>(token, '/files', {
    q: `appProperties has { key='documentId' and value=${quoted(id)} } and trashed=false`,
    fields: `files(${FIELDS})`,
    pageSize: '10',
  });
  // A copy without a size counts as -1, which no file has. With a local size of 2048, '2048'
  // matches.
  const copy = files.find(
    (file) => file.appProperties?.contentHash === contentHash && Number(file.size ?? -1) === size,
  );
  return (
    copy && {
      fileId: copy.id,
      secureLink: copy.webViewLink ?? `https://drive.google.com/file/d/${copy.id}/view`,
      filename: copy.name,
      mimeType: copy.mimeType,
      size,
      verifiedAt: new Date().toISOString(),
    }
  );
}

/** Copies a paper's file to the drive, and says so only once it is there. The file here is left alone. */
export const plenboDriveDocumentService = {
  async upload(paper: PaperWithFile): Promise<PlenboDriveUploadResult> {
    const { id, businessId, branchId, localFileRef, filename } = paper;
    const token = await plenboGoogleDriveAuth.accessToken();
    if (!token) {
      throw new Error('Google Drive is not connected. The PDF remains safely stored on this tablet.');
    }
    if (!localFileRef) {
      throw new Error('Local PDF is unavailable; restore it before retrying Drive upload.');
    }
    const { exists, size } = await info(localFileRef);
    if (!exists) throw new Error('Local PDF is unavailable; upload retained for manual recovery.');
    const content = { contentHash: await sha256(localFileRef), size };
    const known = await verifiedCopy(token, paper, content);
    if (known) return known;

    // The folders nest from the outside in: `FOLDER`, then the business, then the branch at
    // `parents`. Each call is given the result of the one before, so they cannot run side by side.
    const ofBusiness = await driveFolder(token, businessId, await driveFolder(token, FOLDER));
    // This request carries just the metadata; the bytes follow at the address in its `location`
    // header. `verifiedCopy` finds the file by the `documentId` and `contentHash` written here: a
    // key renamed in one place alone would make each upload end in the verification error.
    const started = await driveFetch(
      token,
      `/upload/drive/v3/files?${new URLSearchParams({ uploadType: 'resumable', fields: FIELDS })}`,
      {
        method: 'POST',
        headers: {
          'Content-Type': 'application/json; charset=UTF-8',
          'X-Upload-Content-Type': PDF,
          'X-Upload-Content-Length': String(size),
        },
        body: JSON.stringify({
          name: filename,
          mimeType: PDF,
          parents: [await driveFolder(token, branchId, ofBusiness)],
          appProperties: {
            plenbo: 'true',
            businessId,
            branchId,
            documentId: id,
            documentType: paper.type,
            sourceId: paper.sourceId,
            customerId: paper.customerId ?? '',
            contentHash: content.contentHash,
            generatedAt: paper.createdAt,
            templateVersion: paper.templateId ?? 'fallback',
          },
        }),
      },
    );
    if (!started.ok) {
      throw new Error(`Drive upload could not start (${started.status}): ${await started.text()}`);
    }
    const session = started.headers.get('location');
    if (!session) throw new Error('Google Drive did not provide an upload session.');
    // The address itself is the key to it.
    const sent = await request(session, {
      method: 'PUT',
      headers: { 'Content-Type': PDF },
      body: await readBytes(localFileRef),
      timeoutMs: UPLOAD_MS,
    });
    if (!sent.ok) throw new Error(`Drive upload failed (${sent.status}): ${await sent.text()}`);
    // A good answer to the PUT is not taken as proof. Should this search miss the file, the error
    // leads to another try, whose first search can still find it and spare a second upload.
    const stored = await verifiedCopy(token, paper, content);
    if (!stored) throw new Error('Drive verification failed; the local PDF was preserved for retry.');
    return stored;
  },
};
