import { createHash } from 'node:crypto';
import type { Database, Session } from '@/cloud/database';
import { type Answer, HttpError, json, type Request, readJson } from '@/cloud/http';
import { isDatabaseError } from '@/cloud/rest/errors';
import type { Claims, TokenSigner } from '@/cloud/tokens';

const refusal = (status: number, error: string, message: string) =>
  new HttpError(status === 404 ? 400 : status, { statusCode: String(status), error, message });

const notFound = () => refusal(404, 'not_found', 'Object not found');

interface Bucket {
  id: string;
  public: boolean;
  file_size_limit: number | null;
  allowed_mime_types: string[] | null;
}

interface Upload {
  bytes: Buffer;
  type: string;
  cacheControl: string;
}

/** A file comes as the whole body, or as the one nameless part of a form. */
async function readUpload(request: Request): Promise<Upload> {
  const type = request.headers['content-type'] ?? 'application/octet-stream';
  if (!type.startsWith('multipart/form-data')) {
    return { bytes: request.body, type, cacheControl: request.headers['cache-control'] ?? 'no-cache' };
  }
  const form = await new Response(new Uint8Array(request.body), {
    headers: { 'content-type': type },
  }).formData();
  // The type that React Native declares for forms hides that this one lists its parts.
  const parts = new Map(form as unknown as Iterable<[string, string | Blob]>);
  const file = [...parts.values()].find((value) => value instanceof Blob);
  if (!(file instanceof Blob)) throw refusal(400, 'invalid_request', 'The form holds no file');
  return {
    bytes: Buffer.from(await file.arrayBuffer()),
    type: file.type || 'application/octet-stream',
    cacheControl: `max-age=${parts.get('cacheControl') ?? '3600'}`,
  };
}

/** The part of the hosted file storage that the client library uses here. */
export class StorageApi {
  constructor(
    private readonly database: Database,
    private readonly signer: TokenSigner,
    private readonly isFull: () => boolean,
  ) {}

  /** Links that a browser opens without a key. */
  static opensWithoutKey(path: string): boolean {
    return path.startsWith('/storage/v1/object/public/') || path.startsWith('/storage/v1/object/sign/');
  }

  async handle(request: Request, claims: Claims): Promise<Answer> {
    const path = decodeURIComponent(request.path.replace('/storage/v1/object/', ''));
    const [first = '', ...rest] = path.split('/');
    const reads = request.method === 'GET' || request.method === 'HEAD';
    try {
      if (reads && first === 'public') return await this.sendPublic(rest);
      if (reads && first === 'sign') return await this.sendSigned(request, rest.join('/'));
      if (request.method === 'POST' && first === 'sign') return await this.sign(request, claims, rest);
      if (request.method === 'POST' && first === 'list')
        return await this.list(request, claims, rest[0] ?? '');
      if (reads) {
        const [bucket = '', ...name] = first === 'authenticated' ? rest : [first, ...rest];
        return await this.sendOwn(claims, bucket, name.join('/'));
      }
      if (request.method === 'DELETE') return await this.remove(request, claims, first, rest.join('/'));
      if (request.method === 'POST' || request.method === 'PUT') {
        return await this.store(request, claims, first, rest.join('/'));
      }
    } catch (error) {
      if (!isDatabaseError(error)) throw error;
      if (error.code === '23505') throw refusal(409, 'Duplicate', 'The resource already exists');
      if (error.code === '42501') throw refusal(403, 'Unauthorized', error.message);
      throw refusal(400, 'invalid_request', error.message);
    }
    throw refusal(404, 'not_found', `${request.method} ${request.path} is not served`);
  }

  private async bucket(id: string): Promise<Bucket> {
    const [bucket] = await this.database.rows<Bucket>('select * from storage.buckets where id = $1', [id]);
    if (!bucket) throw refusal(404, 'Bucket not found', 'Bucket not found');
    return bucket;
  }

  private async store(request: Request, claims: Claims, bucketId: string, name: string): Promise<Answer> {
    const bucket = await this.bucket(bucketId);
    const upload = await readUpload(request);
    if (this.isFull()) throw refusal(507, 'Insufficient Storage', 'The storage of this project is full');
    if (bucket.file_size_limit && upload.bytes.length > bucket.file_size_limit) {
      throw refusal(413, 'Payload too large', 'The object exceeded the maximum allowed size');
    }
    if (bucket.allowed_mime_types && !bucket.allowed_mime_types.includes(upload.type)) {
      throw refusal(415, 'invalid_mime_type', `mime type ${upload.type} is not supported`);
    }
    const replaces = request.method === 'PUT' || request.headers['x-upsert'] === 'true';
    const metadata = {
      size: upload.bytes.length,
      mimetype: upload.type,
      cacheControl: upload.cacheControl,
      eTag: `"${createHash('md5').update(upload.bytes).digest('hex')}"`,
    };
    const id = await this.database.as(claims, async (session) => {
      const [row] = await session.rows<{ id: string }>(
        `insert into storage.objects (bucket_id, name, owner, owner_id, metadata)
         values ($1, $2, $3::uuid, $3, $4::jsonb) ${
           replaces
             ? 'on conflict (bucket_id, name) do update set metadata = excluded.metadata, updated_at = now()'
             : ''
         } returning id`,
        [bucketId, name, claims.sub ?? null, JSON.stringify(metadata)],
      );
      await actAsServer(session);
      await session.rows(
        `insert into local.blobs values ($1::uuid, decode($2, 'base64'))
         on conflict (object_id) do update set bytes = excluded.bytes`,
        [row?.id ?? null, upload.bytes.toString('base64')],
      );
      return row?.id;
    });
    return json(200, { Id: id, Key: `${bucketId}/${name}` });
  }

  private async send(bucket: string, name: string): Promise<Answer> {
    const [file] = await this.database.rows<{ bytes: Uint8Array; metadata: Record<string, string> }>(
      `select b.bytes, o.metadata from storage.objects o join local.blobs b on b.object_id = o.id
       where o.bucket_id = $1 and o.name = $2`,
      [bucket, name],
    );
    if (!file) throw notFound();
    return {
      status: 200,
      headers: {
        'content-type': file.metadata.mimetype ?? 'application/octet-stream',
        'cache-control': file.metadata.cacheControl ?? 'no-cache',
        'x-content-type-options': 'nosniff',
        etag: file.metadata.eTag ?? '',
      },
      body: Buffer.from(file.bytes),
    };
  }

  private async sendPublic([bucket = '', ...name]: string[]): Promise<Answer> {
    if (!(await this.bucket(bucket)).public) throw refusal(404, 'Bucket not found', 'Bucket not found');
    return this.send(bucket, name.join('/'));
  }

  private async sendSigned(request: Request, path: string): Promise<Answer> {
    let claims: Claims;
    try {
      claims = this.signer.verify(request.query.get('token') ?? '');
    } catch {
      throw refusal(400, 'InvalidJWT', 'The link has expired or is invalid');
    }
    if (claims.url !== path) throw refusal(400, 'InvalidSignature', 'The url do not match the signature');
    const [bucket = '', ...name] = path.split('/');
    return this.send(bucket, name.join('/'));
  }

  private async mayRead(claims: Claims, bucket: string, name: string): Promise<boolean> {
    const found = await this.database.as(claims, (session) =>
      session.rows('select 1 from storage.objects where bucket_id = $1 and name = $2', [bucket, name]),
    );
    return found.length > 0;
  }

  private async sendOwn(claims: Claims, bucket: string, name: string): Promise<Answer> {
    if (!(await this.mayRead(claims, bucket, name))) throw notFound();
    return this.send(bucket, name);
  }

  private linkTo(path: string, seconds: number): string {
    const now = Math.floor(Date.now() / 1000);
    const token = this.signer.sign({ role: 'anon', url: path, iat: now, exp: now + seconds });
    return `/object/sign/${path.split('/').map(encodeURIComponent).join('/')}?token=${token}`;
  }

  private async sign(request: Request, claims: Claims, [bucket = '', ...name]: string[]): Promise<Answer> {
    const { expiresIn, paths } = readJson(request);
    const seconds = Number(expiresIn);
    if (!(seconds > 0)) throw refusal(400, 'invalid_request', 'expiresIn must be above 0');
    if (name.length > 0) {
      if (!(await this.mayRead(claims, bucket, name.join('/')))) throw notFound();
      return json(200, { signedURL: this.linkTo(`${bucket}/${name.join('/')}`, seconds) });
    }
    const links = [];
    for (const path of Array.isArray(paths) ? paths.map(String) : []) {
      const found = await this.mayRead(claims, bucket, path);
      links.push({
        path,
        error: found ? null : 'Either the object does not exist or you do not have access to it',
        signedURL: found ? this.linkTo(`${bucket}/${path}`, seconds) : null,
      });
    }
    return json(200, links);
  }

  private async list(request: Request, claims: Claims, bucket: string): Promise<Answer> {
    const { prefix = '', limit = 100, offset = 0 } = readJson(request);
    const folder = String(prefix).replace(/\/*$/, prefix ? '/' : '');
    const rows = await this.database.as(claims, (session) =>
      session.rows(
        `select distinct on (first) case when is_file then id end as id, first as name,
           case when is_file then created_at end as created_at, case when is_file then updated_at end as updated_at,
           case when is_file then metadata end as metadata
         from (select *, split_part(substr(name, length($2) + 1), '/', 1) as first,
             position('/' in substr(name, length($2) + 1)) = 0 as is_file
           from storage.objects where bucket_id = $1 and starts_with(name, $2)) found
         order by first limit $3::int offset $4::int`,
        [bucket, folder, String(Number(limit) || 100), String(Number(offset) || 0)],
      ),
    );
    return json(200, rows);
  }

  private async remove(request: Request, claims: Claims, bucket: string, name: string): Promise<Answer> {
    const { prefixes } = name ? { prefixes: [name] } : readJson(request);
    const removed = await this.database.as(claims, (session) =>
      session.rows(
        `delete from storage.objects where bucket_id = $1
           and name in (select jsonb_array_elements_text($2::jsonb)) returning *`,
        [bucket, JSON.stringify(prefixes ?? [])],
      ),
    );
    return json(200, removed);
  }
}

/** Steps out of the caller's role for the rest of the transaction. */
const actAsServer = (session: Session) => session.rows(`select set_config('role', 'none', true)`);
