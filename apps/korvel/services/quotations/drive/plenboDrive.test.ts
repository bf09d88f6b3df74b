import { storedFiles } from '@/apps/korvel/offline/printing/fileRecords';
import { type BusinessDocument, documents } from '@/apps/korvel/offline/printing/paperRecords';
import { loadTokens, storeTokens } from '@/apps/korvel/services/printing/google/googleTokens';
import { enterWorkplace } from '@/apps/korvel/services/session/workplace';
import { buildSettings } from '@/platform/cloud/buildSettings';
import { documentDirectory, writeText } from '@/platform/storage/files';
import { keyValueStore } from '@/platform/storage/keyValueStore';
import { openTestWebPage } from '@/platform/testing/webPage';
import { plenboGoogleDriveAuth } from './plenboGoogleDriveAuth';
import { uploadPaper } from './uploadWaitingPapers';

const scope = { businessId: 'shop', branchId: "O'Neil" };
const inAnHour = () => Date.now() + 3_600_000;

beforeEach(() => {
  buildSettings.googleClientIds.web = 'client';
});
afterEach(() => jest.restoreAllMocks());

/** Google's drive, as far as papers need it. */
function openDrive({ losesAnswer = false } = {}) {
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
        if (opened) files.push({ ...opened, size: String((body as Uint8Array).length) });
        if (losesAnswer) throw new Error('The line is cut.');
        return Response.json({});
      }
      if (url.pathname.startsWith('/upload')) {
        opened = of;
        return new Response('{}', { headers: { location: 'https://up.example/session' } });
      }
      if (method === 'POST') {
        files.push(of);
        return Response.json({ id: of.id });
      }
      const q = url.searchParams.get('q') ?? '';
      const found = files.filter((file) =>
        q.startsWith('appProperties')
          ? file.appProperties
          : q.startsWith(`name='${file.name.replace("'", "\\'")}'`),
      );
      return Response.json({ files: found });
    });
  return { files, asked };
}

async function paperWithFile(): Promise<BusinessDocument> {
  enterWorkplace({ userId: 'nena', role: 'owner', ...scope });
  const localUri = `${await documentDirectory()}q1.pdf`;
  await writeText(localUri, '%PDF of a quotation');
  const made = { createdAt: '2026-08-14T02:00:00.000Z', createdBy: 'nena', updatedAt: '' };
  const path = 'korvel/documents/q1/q1.pdf';
  await storedFiles.save([
    {
      ...{ ...scope, ...made, id: 'paper-q1', ownerType: 'document', ownerId: 'q1', folderKey: 'documents' },
      ...{ folderPath: 'korvel/documents', fileName: 'q1.pdf', localUri, uploadStatus: 'metadata_only' },
      ...{ status: 'active', metadata: { path } },
    },
  ]);
  const paper: BusinessDocument = {
    ...{ ...scope, ...made, id: 'q1', type: 'quotation', sourceId: 'o1', customerName: 'Ana', number: 'Q-1' },
    ...{ filename: 'q1.pdf', date: '2026-08-14', amount: 1250, snapshot: {}, events: [] },
  };
  await documents.save([paper]);
  return paper;
}

test('a paper is copied into its branch’s folder once, also when the first answer got lost', async () => {
  const paper = await paperWithFile();
  await storeTokens({ accessToken: 'a', refreshToken: 'r', expiresAt: inAnHour() });
  const { files, asked } = openDrive({ losesAnswer: true });
  await expect(uploadPaper(paper)).rejects.toThrow('The line is cut.');
  expect((await storedFiles.get(scope, 'paper-q1'))?.metadata.lastError).toBe('The line is cut.');
  asked.length = 0;
  await uploadPaper(paper);
  expect(asked).toEqual(['GET /drive/v3/files']);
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
  expect((await documents.get(scope, 'q1'))?.events).toMatchObject([
    { kind: 'uploaded', details: { fileId: 'f4' } },
  ]);
});

test('a browser’s answer counts once, and only for who asked; without an account of their own papers go to the business’s', async () => {
  openTestWebPage('https://app.example.ph/korvel/settings');
  const askedWith = async () => (await keyValueStore.getItem('plenbo.drive.state.v1')) ?? '';
  await storeTokens({ accessToken: 'house', refreshToken: 'r', expiresAt: inAnHour() });
  await plenboGoogleDriveAuth.begin();
  const state = await askedWith();
  jest
    .spyOn(globalThis, 'fetch')
    .mockImplementation(async () =>
      Response.json({ access_token: 'own', expires_in: 3600, email: 'papers@example.ph' }),
    );
  await expect(plenboGoogleDriveAuth.finishWeb('code', 'another')).rejects.toThrow('could not be verified');
  await expect(plenboGoogleDriveAuth.finishWeb('code', state)).rejects.toThrow('could not be verified');
  expect(await plenboGoogleDriveAuth.accessToken()).toBe('house');

  await plenboGoogleDriveAuth.begin();
  await plenboGoogleDriveAuth.finishWeb('code', await askedWith());
  expect([await plenboGoogleDriveAuth.accessToken(), await plenboGoogleDriveAuth.connectedEmail()]).toEqual([
    'own',
    'papers@example.ph',
  ]);
  await plenboGoogleDriveAuth.disconnect();
  expect([await plenboGoogleDriveAuth.accessToken(), (await loadTokens())?.accessToken]).toEqual([
    'house',
    'house',
  ]);
});
