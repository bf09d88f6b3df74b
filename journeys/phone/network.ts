import { Buffer } from 'node:buffer';
import { randomUUID } from 'node:crypto';
import { request } from 'node:http';

// The phone's way into the network, with the places where it keeps what came from there.

interface Body {
  string?: string;
  base64?: string;
  blob?: { blobId: string };
}

type Tell = (event: string, answer: unknown) => void;

export function createNetwork(tell: Tell) {
  const blobs = new Map<string, Buffer>();
  const running = new Map<number, { destroy(): void }>();
  const sent: string[] = [];

  function bytesOf({ string, base64, blob }: Body): Buffer | undefined {
    if (string !== undefined) return Buffer.from(string);
    if (base64 !== undefined) return Buffer.from(base64, 'base64');
    return blob && blobs.get(blob.blobId);
  }

  function keep(content: Buffer, responseType: string) {
    if (responseType !== 'blob') return content.toString(responseType === 'base64' ? 'base64' : 'utf8');
    const blobId = randomUUID();
    blobs.set(blobId, content);
    return { blobId, offset: 0, size: content.length };
  }

  const Networking = {
    sendRequest(
      method: string,
      url: string,
      id: number,
      headers: Array<[string, string]>,
      body: Body,
      responseType: string,
    ) {
      const payload = bytesOf(body);
      sent.push(`${method} ${url} ${payload ?? ''}`);
      const call = request(url, { method, headers: Object.fromEntries(headers) }, (response) => {
        const { statusCode, headers: answered } = response;
        tell('didReceiveNetworkResponse', [id, statusCode, answered, url]);
        const parts: Buffer[] = [];
        response.on('data', (part: Buffer) => parts.push(part));
        response.on('error', (error) => tell('didCompleteNetworkResponse', [id, error.message, false]));
        response.on('end', () => {
          tell('didReceiveNetworkData', [id, keep(Buffer.concat(parts), responseType)]);
          tell('didCompleteNetworkResponse', [id, null, false]);
        });
      });
      running.set(id, call);
      call.on('error', (error) => tell('didCompleteNetworkResponse', [id, error.message, false]));
      call.on('close', () => running.delete(id));
      call.end(payload);
    },
    abortRequest: (id: number) => running.get(id)?.destroy(),
    addListener: () => undefined,
    removeListeners: () => undefined,
  };

  const BlobModule = {
    getConstants: () => ({ BLOB_URI_SCHEME: 'content', BLOB_URI_HOST: null }),
    addNetworkingHandler: () => undefined,
    addWebSocketHandler: () => undefined,
    removeWebSocketHandler: () => undefined,
    createFromParts: (_parts: unknown[], id: string) => void blobs.set(id, Buffer.alloc(0)),
    release: (id: string) => void blobs.delete(id),
  };

  const FileReaderModule = {
    readAsText: async ({ blobId }: { blobId: string }) => blobs.get(blobId)?.toString('utf8'),
    readAsDataURL: async ({ blobId }: { blobId: string }) =>
      `data:application/octet-stream;base64,${blobs.get(blobId)?.toString('base64')}`,
  };

  /** No socket gets through: the app has to do without. */
  const WebSocketModule = {
    connect: (_url: string, _protocols: unknown, _options: unknown, id: number) =>
      tell('websocketFailed', { id, message: 'No socket gets through.' }),
    close: () => undefined,
    send: () => undefined,
    addListener: () => undefined,
    removeListeners: () => undefined,
  };

  /** Somebody signs in on the provider's page, which leads back to the app by a link. */
  async function signInOnPage(address: string) {
    sent.push(`OPEN ${address}`);
    const { origin, searchParams } = new URL(address);
    searchParams.set('email', 'carla@kape.test');
    searchParams.set('answer', 'allow');
    const headers = { 'content-type': 'application/x-www-form-urlencoded' };
    const call = request(`${origin}/auth/v1/consent`, { method: 'POST', headers }, ({ headers: answered }) =>
      tell('url', { url: answered.location }),
    );
    call.end(searchParams.toString());
    return { type: 'opened' };
  }

  return { sent, signInOnPage, modules: { Networking, BlobModule, FileReaderModule, WebSocketModule } };
}
