// The app's server as the stand-in plays it: it takes the pages' calls and gives them to the service files beside it.
import type { IncomingMessage, ServerResponse } from 'node:http';
import { setTimeout as wait } from 'node:timers/promises';
import { type Packet, readPacket } from '../packet.ts';
import { hasConverter } from './office/converter/program.ts';
import { answerCall, networkBack, takePushes } from './offline.ts';
import { personOf } from './people.ts';
import type { CallRecord, Rooms } from './rooms.ts';
import { configuration, loadServices } from './services.ts';
import { deliver } from './troubles.ts';
import type { Context, Device, FileKind } from './types.ts';

/** Lines of JSON to the page, while its call runs. */
type Send = (line: object) => void;

/** The person's phone, reached through the open call: a question goes out as a line, its answer comes as a request. */
function deviceOf({ questions }: Rooms, send: Send): Device {
  // Sends a question and returns a promise that settles when `device` is requested with the same
  // id. There is no time limit: a service that awaits an unanswered question keeps its call open.
  const ask = (action: keyof Device, what: object = {}) => {
    const id = crypto.randomUUID();
    send({ device: { id, action, what } });
    // The resolver is stored in the same synchronous run as the send, so no answer can be handled
    // before its id is known.
    return new Promise<Packet>((settle) => questions.set(id, settle));
  };
  const value = async (action: keyof Device, what?: object) => (await ask(action, what)).head;
  return {
    openScreen: async (what) => void (await value('openScreen', what)),
    share: async (what) => (await value('share', what)) === true,
    // The packet's head is the file's name and its bytes come under `file`. A packet without these
    // bytes gives null, which callers must expect.
    pickFile: async (what) => {
      const { head, files } = await ask('pickFile', what);
      const bytes = files.get('file');
      return bytes ? { name: String(head), bytes } : null;
    },
    openUrl: async (what) => void (await value('openUrl', what)),
    minimize: async (what) => void (await value('minimize', what)),
    haptic: async (what) => void (await value('haptic', what)),
  };
}

/**
 * Builds what a service sees of one request. Without `send`, progress and device questions go
 * nowhere, so code that runs outside a call must not wait for the device.
 */
function contextOf(
  rooms: Rooms,
  query: URLSearchParams,
  send: Send = () => {},
  bytes: ReadonlyMap<string, Uint8Array> = new Map(),
): Context {
  const room = rooms.of(query);
  return {
    room,
    person: personOf(query),
    screen: query.get('screen') ?? '',
    query,
    // Throws on a missing name; a service for which the file is optional asks `brought` first.
    bytes(name) {
      const value = bytes.get(name);
      if (!value) throw new Error(`The call brought no bytes named ${name}`);
      return value;
    },
    brought: (name) => bytes.has(name),
    progress: (text, percent) => send({ progress: [text, percent ?? null] }),
    now: () => Date.now(),
    // The key is encoded so that it stays one segment of the path: `page` with `thumb 31` becomes
    // `/page/thumb%2031?room=…`, which `serve` splits and decodes again.
    address: (kind, key) => `/${kind}/${encodeURIComponent(key)}?room=${encodeURIComponent(room.name)}`,
    origin: rooms.origin,
    device: deviceOf(rooms, send),
  };
}

/** Runs one call and sends its progress and its answer as lines. */
async function call(
  rooms: Rooms,
  query: URLSearchParams,
  request: IncomingMessage,
  send: Send,
): Promise<void> {
  const { head: ask, files } = await readPacket(request);
  const room = rooms.of(query);
  const action = query.get('action') ?? '';
  const trouble = query.get('trouble') ?? '';
  // The call is recorded before it runs, so a running or failed one is in the list too. Its number
  // `n` is needed below for the delivery.
  const record = room.remember(
    { at: Date.now(), who: personOf(query).name, screen: query.get('screen') ?? '', action, ask },
    files,
  );
  // Changes the kept record in place and reports it to whoever follows the calls. The empty first
  // report announces the call before any service works on it.
  const tell = (fields: Partial<CallRecord>) => rooms.onCall(room.name, Object.assign(record, fields));
  tell({});
  const ctx = contextOf(
    rooms,
    query,
    (line) => {
      // A missing percentage arrives as null and is left out: `["Saving", 40]` is recorded as
      // "Saving 40", `["Saving", null]` as "Saving".
      if ('progress' in line)
        tell({ progress: (line.progress as unknown[]).filter((part) => part !== null).join(' ') });
      send(line);
    },
    files,
  );
  const answer = await answerCall(await loadServices(), action, ask, ctx, trouble);
  // Pushes go out ahead of the delay and the reply, so the page has them even when no reply
  // follows.
  for (const push of takePushes(ctx)) send({ push });
  const { delay, replies } = deliver(trouble, answer, record.n);
  if (delay > 0) await wait(delay);
  for (const reply of replies) send({ reply });
  // With no reply sent, the record keeps no answer. The time taken includes the delay.
  if (replies.length > 0) tell({ answer: replies[0], took: Date.now() - record.at });
}

async function file(
  rooms: Rooms,
  kind: FileKind,
  key: string,
  query: URLSearchParams,
  response: ServerResponse,
) {
  const ctx = contextOf(rooms, query);
  // The first service that finds something answers, so the order of the services decides. An
  // unknown kind has no handler in any of them and ends in the 404.
  for (const service of (await loadServices()).values()) {
    const found = await service.files?.[kind]?.(key, ctx);
    if (!found) continue;
    response.setHeader('content-type', found.type);
    response.setHeader('cache-control', 'no-store');
    response.end(found.bytes);
    return;
  }
  response.writeHead(404).end('Not found');
}

/** What the first bytes say, so that a browser shows what a page has sent. */
function typeOf(bytes: Uint8Array): string {
  // Latin-1 turns each byte into exactly one character, so bytes above 127 can be compared as
  // text. Fewer than four bytes are no problem: they match or fall through to the general type.
  const start = Buffer.from(bytes.subarray(0, 4)).toString('latin1');
  if (start === '%PDF') return 'application/pdf';
  if (start === '\x89PNG') return 'image/png';
  return start.startsWith('\xff\xd8') ? 'image/jpeg' : 'application/octet-stream';
}

/**
 * Ends the response itself, so the cases in `serve` return after it instead of reaching the common
 * end.
 */
function json(response: ServerResponse, value: unknown) {
  response.setHeader('content-type', 'application/json');
  response.end(JSON.stringify(value));
}

/** Answers a request for one of the addresses that the app's server has. */
export async function serve(rooms: Rooms, request: IncomingMessage, response: ServerResponse): Promise<void> {
  const { pathname, searchParams: query } = new URL(request.url ?? '/', 'http://app');
  rooms.origin = `http://${request.headers.host}`;
  const [, folder, ...rest] = pathname.split('/');
  const path = rest.join('/');
  // Decoding comes after the split, so an encoded slash in a key does not divide it.
  if (folder !== 'app') return file(rooms, folder as FileKind, decodeURIComponent(path), query, response);
  switch (path) {
    case 'start':
      return json(response, await configuration(await loadServices(), contextOf(rooms, query)));
    case 'call':
      response.setHeader('content-type', 'application/x-ndjson');
      // JSON escapes line breaks inside strings, so each line written is one whole message.
      await call(rooms, query, request, (line) => response.write(`${JSON.stringify(line)}\n`));
      break;
    case 'online': {
      const ctx = contextOf(rooms, query);
      // The pushes are taken only after this has finished, so those it causes are in the answer.
      await networkBack(await loadServices(), ctx);
      return json(response, takePushes(ctx));
    }
    case 'news':
      return json(response, takePushes(contextOf(rooms, query)));
    case 'device': {
      const id = query.get('id') ?? '';
      // For an unknown id the optional call skips its argument too, and the body is not read.
      // Deleting the id afterwards lets each question be answered once.
      rooms.questions.get(id)?.(await readPacket(request));
      rooms.questions.delete(id);
      break;
    }
    case 'converter':
      return json(response, hasConverter());
    case 'calls':
      return json(response, rooms.of(query).calls);
    case 'sent': {
      const bytes = rooms.of(query).bytesOf(Number(query.get('call')), query.get('file') ?? '');
      // Only writes, because the common end below closes the response.
      if (bytes) response.setHeader('content-type', typeOf(bytes)).write(bytes);
      else response.writeHead(404).write('No longer kept');
      break;
    }
    case 'forget':
      rooms.forget(query);
      break;
    default:
      response.writeHead(404);
  }
  response.end();
}
