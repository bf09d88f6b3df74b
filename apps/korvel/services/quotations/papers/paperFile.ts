import { storedFiles } from '@/apps/korvel/offline/printing/fileRecords';
import type { BusinessDocument } from '@/apps/korvel/offline/printing/types';
import { getKorvelGoogleDriveFolder, safeFileName } from '@/apps/korvel/services/files/fileService';
import { UserActionError } from '@/apps/korvel/services/support/userFacingErrors';
import { htmlToPdf } from '@/platform/paper/print';
import { documentDirectory, info, readBytes, remove, writeBytes } from '@/platform/storage/files';
import { fillText } from '@/platform/values/filledText';

type Paper = Pick<
  BusinessDocument,
  'id' | 'businessId' | 'branchId' | 'filename' | 'createdAt' | 'createdBy'
>;

const reasonOf = (error: unknown, unknown: string) => (error instanceof Error && error.message) || unknown;

async function print(html: string): Promise<string | null> {
  try {
    return await htmlToPdf(html);
  } catch (error) {
    const detail = reasonOf(error, 'unknown printer error');
    throw new UserActionError(
      fillText('The device could not create this PDF. Check available storage, then try again. ({detail})', {
        detail,
      }),
    );
  }
}

/**
 * The paper's file on this device, made of its page where there is none yet. Other customers' papers may have the same name, so
 * each lies in a folder that has its own. Null in a browser, whose print dialog makes the file.
 */
export async function createPlenboPdfFile(paper: Paper, html: () => Promise<string>): Promise<string | null> {
  const { id, businessId, branchId, filename: fileName } = paper;
  const uri = `${await documentDirectory()}plenbo/documents/${safeFileName(id)}/${safeFileName(fileName)}`;
  const fileId = `paper-${id}`;
  const known = await storedFiles.get({ businessId }, fileId);
  if (known?.localUri && (await info(known.localUri)).size > 0) return known.localUri;
  const printed = await print(await html());
  if (!printed) return null;
  try {
    const bytes = await readBytes(printed);
    if (bytes.length === 0) throw new Error('The exported PDF file is empty.');
    await writeBytes(uri, bytes);
    await remove(printed).catch(() => undefined);
    const folderKey = 'documents';
    const folderPath = getKorvelGoogleDriveFolder(folderKey);
    await storedFiles.save([
      {
        id: fileId,
        businessId,
        branchId,
        folderKey,
        folderPath,
        fileName,
        localUri: uri,
        ownerType: 'document',
        ownerId: id,
        mimeType: 'application/pdf',
        fileSize: bytes.length,
        uploadStatus: 'metadata_only',
        status: 'active',
        metadata: { path: `${folderPath}/${id}/${safeFileName(fileName)}` },
        createdAt: paper.createdAt,
        createdBy: paper.createdBy,
        updatedAt: '',
      },
    ]);
    return uri;
  } catch (error) {
    const detail = reasonOf(error, 'unknown file error');
    throw new UserActionError(
      fillText(
        'The PDF was created but could not be saved on this device. Free storage and retry. ({detail})',
        {
          detail,
        },
      ),
    );
  }
}
