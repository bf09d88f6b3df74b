import { storedFiles } from '@/apps/korvel/offline/printing/fileRecords';
import { documents } from '@/apps/korvel/offline/printing/paperRecords';
import type { BusinessDocument } from '@/apps/korvel/offline/printing/types';
import { practiceOf } from '@/apps/korvel/offline/workspace/isPractice';
import { loadTokens, storeTokens } from '@/apps/korvel/services/printing/google/googleTokens';
import { enterWorkplace } from '@/apps/korvel/services/session/workplace';
import { buildSettings } from '@/platform/cloud/buildSettings';
import { documentDirectory, writeText } from '@/platform/storage/files';
import { keyValueStore } from '@/platform/storage/keyValueStore';
import { openTestWebPage } from '@/platform/testing/webPage';
import { plenboDriveDocumentService } from './plenboDriveDocumentService';
import { plenboGoogleDriveAuth } from './plenboGoogleDriveAuth';
import { copiesOf, uploadPaper, uploadWaitingPapers } from './uploadWaitingPapers';

/**
 * The apostrophe makes the folder search escape the branch name, or the drive below would not
 * match it.
 */
const scope = { businessId: 'shop', branchId: "O'Neil" };
const inAnHour = () => Date.now() + 3_600_000;

beforeEach(() => {
  buildSettings.googleClientIds.web = 'client';
});
afterEach(() => jest.restoreAllMocks());

/** Google's drive, as far as papers need it. */
function openDrive({ losesAnswer = false } = {}) {
  // Ids follow the number of files held, so the first file is f1 and the fourth f4. The asked list
  // keeps method and path, which lets a test prove that no further request went out.
  const files: Array<Record<string, unknown> & { id: string; name: string; parents?: string[] }> = [];
  const asked: string[] = [];
  let opened: (typeof files)[number] | undefined;
  jest
    .spyOn(globalThis, 'fetch')
    .mockImplementation(async (address, { method = 'GET', body, headers } = {}) => {
      const url = new URL(String(address));
      asked.push(`${method} ${url.pathname}`);
      const of = { id: `f${files.length + 1}`, ...(typeof body === 'string' && JSON.parse(body)) };
      if (url.pathname === '/session') {
        expect(headers).not.toHaveProperty('Authorization');
        // The file is kept before the error is thrown: the drive has the paper although the sender
        // saw a failure.
        if (opened) files.push({ ...opened, size: String((body as Uint8Array).length) });
        if (losesAnswer) throw new Error('The line is cut.');
        return Response.json({});
      }
      // Starting an upload only remembers the file's details; it joins the list once its bytes
      // reach the session address. This check stands before the general POST, which would list the
      // file at once.
      if (url.pathname.startsWith('/upload')) {
        opened = of;
        return new Response('{}', { headers: { location: 'https://up.example/session' } });
      }
      if (method === 'POST') {
        files.push(of);
        return Response.json({ id: of.id });
      }
      const q = url.searchParams.get('q') ?? '';
      // A search by appProperties finds whatever file carries them, without comparing values. A
      // search by name compares the escaped form, so O'Neil must arrive as O\'Neil.
      const found = files.filter((file) =>
        q.startsWith('appProperties')
          ? file.appProperties
          : q.startsWith(`name='${file.name.replace("'", "\\'")}'`),
      );
      return Response.json({ files: found });
    });
  return { files, asked };
}

/**
 * Leaves a paper ready to upload: the PDF on disk, a file record that points to it, and the
 * document itself. The ownerId ties the file record to the document, and both carry the same
 * business and branch.
 */
async function paperWithFile(id = 'q1'): Promise<BusinessDocument> {
  await enterWorkplace({ userId: 'nena', role: 'owner', ...scope, businessVertical: 'duvozoz' });
  const localUri = `${await documentDirectory()}${id}.pdf`;
  await writeText(localUri, '%PDF of a quotation');
  const made = { createdAt: '2026-08-14T02:00:00.000Z', createdBy: 'nena', updatedAt: '' };
  const path = `korvel/documents/${id}/${id}.pdf`;
  await storedFiles.save([
    {
      ...scope,
      ...made,
      id: `paper-${id}`,
      ownerType: 'document',
      ownerId: id,
      folderKey: 'documents',
      folderPath: 'korvel/documents',
      fileName: `${id}.pdf`,
      localUri,
      uploadStatus: 'metadata_only',
      status: 'active',
      metadata: { path },
    },
  ]);
  const paper: BusinessDocument = {
    ...scope,
    ...made,
    id,
    type: 'quotation',
    sourceId: 'o1',
    customerName: 'Ana',
    number: 'Q-1',
    filename: `${id}.pdf`,
    date: '2026-08-14',
    amount: 1250,
    snapshot: {},
    events: [],
  };
  await documents.save([paper]);
  return paper;
}

test('a paper is copied into its branch’s folder once, also when the first answer got lost', async () => {
  const paper = await paperWithFile();
  await storeTokens({ accessToken: 'a', refreshToken: 'r', expiresAt: inAnHour() });
  const { files, asked } = openDrive({ losesAnswer: true });
  const copies = async () => copiesOf(await documents.find(scope));
  expect(await copies()).toEqual(['waiting']);
  await expect(uploadPaper(paper)).rejects.toThrow('The line is cut.');
  expect(await copies()).toEqual(['failed']);
  expect((await storedFiles.get(scope, 'paper-q1'))?.metadata.lastError).toBe('The line is cut.');
  // Forgets the first try's requests, so that the list below shows the second try alone.
  asked.length = 0;
  await uploadPaper(paper);
  expect(await copies()).toEqual(['copied']);
  // One search finds the copy that the first try left, so nothing is sent again and no folder is
  // made twice.
  expect(asked).toEqual(['GET /drive/v3/files']);
  // Each folder names the one before it as parent: f1 for all papers, f2 for the business, f3 for
  // the branch, and the PDF inside f3.
  expect(files.map(({ name, parents }) => [name, parents])).toEqual([
    ['Plenbo Documents', undefined],
    ['shop', ['f1']],
    ["O'Neil", ['f2']],
    ['q1.pdf', ['f3']],
  ]);
  expect(files.at(-1)?.appProperties).toMatchObject({
    documentId: 'q1',
    customerId: '',
    templateVersion: 'fallback',
  });
  // Two tries leave a single event, with the id of the file from the first try.
  expect((await documents.get(scope, 'q1'))?.events).toMatchObject([
    { kind: 'uploaded', details: { fileId: 'f4' } },
  ]);
  asked.length = 0;
  const tried = { ...paper, businessId: practiceOf('shop') };
  await expect(uploadPaper(tried)).rejects.toThrow('Nothing leaves the practice shop.');
  // The refusal comes before any request, even a search.
  expect(asked).toEqual([]);
});

test('a paper that the drive never takes holds up no other, however often all have failed', async () => {
  for (const id of ['q1', 'q2', 'q3']) await paperWithFile(id);
  // The token lasts about eleven days, because the clock below moves on by 20 hours and would
  // outrun one of an hour.
  await storeTokens({ accessToken: 'a', refreshToken: 'r', expiresAt: Date.now() + 1e9 });
  let isDown = true;
  jest.spyOn(plenboDriveDocumentService, 'upload').mockImplementation(async ({ id }) => {
    if (isDown || id === 'q1') throw new Error('Refused.');
    return { fileId: id } as never;
  });
  let now = Date.now();
  jest.spyOn(Date, 'now').mockImplementation(() => now);
  for (let round = 0; round < 10; round += 1) {
    // Rounds 0 to 3 fail for all three papers. From round 4 on only q1 is refused, so q2 and q3
    // must still get their turn after four failures of their own.
    isDown = round < 4;
    now += 2 * 3_600_000;
    await uploadWaitingPapers();
  }
  const papers = await documents.find(scope);
  // Only a copied paper has an event here, so q1 is missing after ten rounds.
  expect(papers.flatMap(({ id, events }) => (events.length > 0 ? [id] : [])).sort()).toEqual(['q2', 'q3']);
});

test('a browser’s answer counts once, and only for who asked; without an account of their own papers go to the business’s', async () => {
  openTestWebPage('https://app.example.ph/korvel/settings');
  const askedWith = async () => (await keyValueStore.getItem('plenbo.drive.state.v1')) ?? '';
  await storeTokens({ accessToken: 'house', refreshToken: 'r', expiresAt: inAnHour() });
  await plenboGoogleDriveAuth.begin();
  const state = await askedWith();
  // One answer serves each request, with the fields for the token and for the account's address
  // together.
  jest
    .spyOn(globalThis, 'fetch')
    .mockImplementation(async () =>
      Response.json({ access_token: 'own', expires_in: 3600, email: 'papers@example.ph' }),
    );
  // The order matters: a wrong state uses up the stored one, so the right state is refused right
  // after it. Only a new begin gives another that works.
  await expect(plenboGoogleDriveAuth.finishWeb('code', 'another')).rejects.toThrow('could not be verified');
  await expect(plenboGoogleDriveAuth.finishWeb('code', state)).rejects.toThrow('could not be verified');
  expect(await plenboGoogleDriveAuth.accessToken()).toBe('house');

  await plenboGoogleDriveAuth.begin();
  await plenboGoogleDriveAuth.finishWeb('code', await askedWith());
  expect([await plenboGoogleDriveAuth.accessToken(), await plenboGoogleDriveAuth.connectedEmail()]).toEqual([
    'own',
    'papers@example.ph',
  ]);
  // Disconnecting drops the person's own account only. The business's tokens stay stored and are
  // used again.
  await plenboGoogleDriveAuth.disconnect();
  expect([await plenboGoogleDriveAuth.accessToken(), (await loadTokens())?.accessToken]).toEqual([
    'house',
    'house',
  ]);
});
