// Plays the native app inside a page: puts `VaroHost` there before the page's own scripts run, and carries its calls
// to the stand-in's server. The server loads this into every page whose address names a room.
import type { VaroHost } from '../../viewer/bridge/contract.ts';
import { packet } from '../packet.ts';
import type { Push } from '../server/offline.ts';
import { type Phone, plainPhone } from './phone.ts';

const phone: Phone = (window.parent !== window && window.parent.phoneOf?.(window)) || plainPhone;
window.phone = phone;

/** Tells this page from others with the same address. */
const thisWindow = Math.random().toString(36).slice(2);

/** The page's address tells the server the room, the person and the screen. */
function address(path: string, more: Record<string, string> = {}): string {
  const query = new URLSearchParams(location.search);
  query.set('window', thisWindow);
  query.set('screen', location.pathname.split('/').at(-2) ?? '');
  for (const [name, value] of Object.entries(more)) query.set(name, value);
  return `/app/${path}?${query}`;
}

/** Byte slots by name, as the base64 pieces they came in: put away, since the real app keeps them outside the page. */
const slots = new Map<string, Blob[]>();

/** The page shows a live document, of which the app brings it the news. */
let isLive = false;

/** A call was made without network since the app last sent its offline queue. */
let wasOffline = false;

interface DeviceAsk {
  id: string;
  action: 'openScreen' | 'share' | 'pickFile' | 'openUrl' | 'minimize' | 'haptic';
  // biome-ignore lint/suspicious/noExplicitAny: the server types these questions by its `Device`
  what: any;
}

type Line =
  { progress: [string, number | null] } | { device: DeviceAsk } | { push: Push } | { reply: unknown };

const host: VaroHost = {
  async ready() {
    const answer = await fetch(address('start'));
    window.__varoInit(await answer.text());
  },
  log(text) {
    console.info(text);
  },
  setDirty: (dirty) => phone.setDirty(dirty),
  chunkBegin: (slot) => void slots.set(slot, []),
  chunkAppend: (slot, base64) => void slots.get(slot)!.push(new Blob([base64])),
  close: () => phone.close(),
  call(reqId, action, dataJson, slotsJson) {
    const files = new Map<string, Blob[]>();
    for (const [name, slot] of Object.entries<string>(JSON.parse(slotsJson))) {
      files.set(name, slots.get(slot) ?? []);
      slots.delete(slot);
    }
    run(reqId, action, JSON.parse(dataJson), files).catch((failure) => {
      console.warn(`${action} did not reach the stand-in's server:`, failure);
      window.__varoReply(reqId, {
        ok: false,
        code: 'offline',
        error: 'No connection.',
        error_ar: 'لا يوجد اتصال.',
      });
    });
  },
};

async function run(reqId: string, action: string, ask: unknown, files: Map<string, Blob[]>) {
  if (phone.trouble === 'offline') wasOffline = true;
  if (action === 'co_open') isLive = true;
  const answer = await fetch(address('call', { action, trouble: phone.trouble }), {
    method: 'POST',
    body: packet(ask, files),
  });
  if (!answer.ok || !answer.body) throw new Error(`status ${answer.status}`);
  for await (const line of linesOf(answer.body)) {
    if ('progress' in line) {
      const [text, percent] = line.progress;
      // A length that is not known goes out as an empty percent.
      window.__varoProgress(reqId, text, percent ?? (undefined as unknown as number));
    } else if ('device' in line) void onDevice(line.device, files);
    else if ('push' in line) window.__varoPush?.(...line.push);
    else window.__varoReply(reqId, line.reply);
  }
}

async function* linesOf(body: ReadableStream<Uint8Array>): AsyncGenerator<Line> {
  const reader = body.getReader();
  const decoder = new TextDecoder();
  let text = '';
  for (;;) {
    const { done, value } = await reader.read();
    text += decoder.decode(value, { stream: !done });
    const lines = text.split('\n');
    text = lines.pop()!;
    for (const line of lines) yield JSON.parse(line);
    if (done) return;
  }
}

/** The server asks the person's phone for something while a call runs. */
async function onDevice({ id, action, what }: DeviceAsk, files: Map<string, Blob[]>) {
  let body = packet(null);
  try {
    if (action === 'pickFile') {
      const file = await phone.pickFile(what);
      if (file) body = packet(file.name, new Map([['file', [await base64Of(file)]]]));
    } else if (action === 'share') {
      const bytes = await Promise.all((files.get(what.slot) ?? []).map(bytesOf));
      const file = what.url ? await (await fetch(what.url)).blob() : new Blob(bytes);
      body = packet(await phone.share({ name: what.name, file }));
    } else {
      await phone[action](what);
    }
  } finally {
    await fetch(address('device', { id }), { method: 'POST', body });
  }
}

/** A plain loop: files of 30 MB pass here, and the page stands still meanwhile. */
async function bytesOf(base64: Blob): Promise<Uint8Array<ArrayBuffer>> {
  const text = atob(await base64.text());
  const bytes = new Uint8Array(text.length);
  for (let i = 0; i < text.length; i++) bytes[i] = text.charCodeAt(i);
  return bytes;
}

function base64Of(file: Blob): Promise<string> {
  return new Promise((settle, fail) => {
    const reader = new FileReader();
    reader.onload = () => settle(String(reader.result).split(',', 2)[1] ?? '');
    reader.onerror = () => fail(reader.error);
    reader.readAsDataURL(file);
  });
}

async function takePushes(path: 'online' | 'news') {
  const answer = await fetch(address(path), { method: 'POST' }).catch(() => null);
  const pushes: Push[] = answer?.ok ? await answer.json() : [];
  for (const push of pushes) window.__varoPush?.(...push);
}

/** The app notices by itself that the network is back, and sends the taps that it has kept. */
function watchNetwork() {
  setInterval(() => {
    if (!wasOffline || phone.trouble) return;
    wasOffline = false;
    void takePushes('online');
  }, 250);
}

function watchNews() {
  setInterval(() => {
    if (isLive && !phone.trouble) void takePushes('news');
  }, 1000);
}

window.VaroHost = host;
watchNetwork();
watchNews();
