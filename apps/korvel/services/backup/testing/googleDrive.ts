/*
 * Answers requests to Google Drive from a list in memory, so that backups can be tested without a
 * network. answer looks at the path for an upload first, then at the method, then at whether a
 * file is named; what is left is a search. The switches to lose the line or spoil a file act on
 * uploads only.
 */
import { createHash } from 'node:crypto';

interface StoredFile {
  id: string;
  name: string;
  mimeType: string;
  createdTime: string;
  appProperties: Record<string, string>;
  content: Buffer;
}

/** The part of an owner's drive that backups use. It can lose its line in the middle. */
export function openTestGoogleDrive() {
  const files: StoredFile[] = [];
  let uploads = 0;
  let made = 0;
  let failsAfter = Number.POSITIVE_INFINITY;
  let isSpoiling = false;

  // The checksum is worked out from what is stored, so a spoiled file shows another one than its
  // sender expects.
  const described = ({ content, ...file }: StoredFile) => ({
    ...file,
    size: String(content.length),
    sha256Checksum: createHash('sha256').update(content).digest('hex'),
  });
  const found = (query: string) => {
    // A term that the query lacks sets no condition, so an empty query finds every file.
    const [, name] = /name='([^']+)'/.exec(query) ?? [];
    const [, part] = /name contains '([^']+)'/.exec(query) ?? [];
    const [, key, value] = /key='([^']+)' and value='([^']+)'/.exec(query) ?? [];
    return files.filter(
      (file) =>
        (!name || file.name === name) &&
        (!part || file.name.includes(part)) &&
        (!key || file.appProperties[key] === value),
    );
  };
  const keep = (file: Partial<StoredFile>, content: Buffer) => {
    made += 1;
    const stored: StoredFile = {
      id: `file-${made}`,
      name: '',
      mimeType: '',
      createdTime: new Date().toISOString(),
      appProperties: {},
      ...file,
      content,
    };
    // Newest first, which is also the order in which a search lists them.
    files.unshift(stored);
    return Response.json(described(stored));
  };

  async function answer(address: string, init: RequestInit = {}): Promise<Response> {
    const url = new URL(address);
    if (url.pathname.startsWith('/upload')) {
      uploads += 1;
      if (uploads > failsAfter) throw new TypeError('Network request failed');
      const body = Buffer.from(init.body as Uint8Array);
      // The first line is the boundary with its two leading hyphens. The file lies between the
      // blank line after the second boundary and the closing one, which is sought from the end
      // because the content may be any bytes.
      const [boundary = ''] = body.toString('latin1').split('\r\n');
      const headEnd = body.indexOf('\r\n\r\n') + 4;
      const nextPart = body.indexOf(boundary, headEnd);
      const start = body.indexOf('\r\n\r\n', nextPart) + 4;
      const end = body.lastIndexOf(`\r\n${boundary}--`);
      const content = Buffer.from(body.subarray(start, end));
      if (isSpoiling) content[0] = 0;
      isSpoiling = false;
      return keep(JSON.parse(body.subarray(headEnd, nextPart - 2).toString()), content);
    }
    if (init.method === 'POST') return keep(JSON.parse(String(init.body)), Buffer.alloc(0));
    const id = url.pathname.split('/files/')[1];
    if (init.method === 'DELETE') {
      files.splice(
        files.findIndex((file) => file.id === id),
        1,
      );
      return new Response(null, { status: 204 });
    }
    if (id) return new Response(new Uint8Array(files.find((file) => file.id === id)?.content ?? []));
    return Response.json({ files: found(url.searchParams.get('q') ?? '').map(described) });
  }

  return {
    files,
    answer,
    uploads: () => uploads,
    /** The next file arrives as another than was sent. */
    spoilNext(): void {
      isSpoiling = true;
    },
    /** Undefined: the line stands again. */
    failAfter(count?: number): void {
      // Counted from now: after 3 uploads, failAfter(2) lets the 4th and 5th through and the 6th
      // fails.
      failsAfter = count === undefined ? Number.POSITIVE_INFINITY : uploads + count;
    },
  };
}
