import type { Packet } from '../packet.ts';
import type { Room } from './types.ts';

/** One call of a page, as the list of calls shows it. */
export interface CallRecord {
  /** Counts up within the room. */
  n: number;
  /** Milliseconds since 1970. */
  at: number;
  who: string;
  screen: string;
  action: string;
  ask: unknown;
  /** Byte values that travelled with it: name and size in bytes. */
  files: Record<string, number>;
  /** The last progress report. */
  progress?: string;
  /** The answer, or its text when it was no JSON; absent while the page waits. */
  answer?: unknown;
  /** Milliseconds until the answer. */
  took?: number;
}

/** How many calls a room remembers, and of how many the byte values are kept. */
const REMEMBERED = 500;
const WITH_BYTES = 12;

/** A room with the list of calls that its windows made. */
export class LiveRoom implements Room {
  readonly calls: CallRecord[] = [];
  readonly #parts = new Map<string, unknown>();
  readonly #bytes = new Map<number, ReadonlyMap<string, Uint8Array>>();
  #count = 0;

  constructor(
    readonly name: string,
    readonly sample: Room['sample'],
  ) {}

  part<T>(name: string, fresh: () => T): T {
    if (!this.#parts.has(name)) this.#parts.set(name, fresh());
    return this.#parts.get(name) as T;
  }

  remember(call: Omit<CallRecord, 'n' | 'files'>, bytes: ReadonlyMap<string, Uint8Array>): CallRecord {
    const files = Object.fromEntries([...bytes].map(([name, value]) => [name, value.length]));
    const record: CallRecord = { n: ++this.#count, files, ...call };
    this.calls.push(record);
    if (this.calls.length > REMEMBERED) this.calls.shift();
    if (bytes.size > 0) this.#bytes.set(record.n, bytes);
    if (this.#bytes.size > WITH_BYTES) this.#bytes.delete(this.#bytes.keys().next().value!);
    return record;
  }

  /** A byte value that an earlier call brought; only the latest calls' are kept. */
  bytesOf(call: number, name: string): Uint8Array | undefined {
    return this.#bytes.get(call)?.get(name);
  }
}

/** All rooms of a running server. They outlive changes to the code of the services. */
export class Rooms {
  readonly #rooms = new Map<string, LiveRoom>();
  /** Who waits for an answer of somebody's phone, by the question's id. */
  readonly questions = new Map<string, (answer: Packet) => void>();
  /** Where pages reach the server, as the last request said. */
  origin = '';

  constructor(
    /** Told of every call when it arrives, progresses and is answered. */
    readonly onCall: (room: string, call: CallRecord) => void = () => {},
  ) {}

  /** The room that an address names. Its first window decides which sample project it shows. */
  of(query: URLSearchParams): LiveRoom {
    const name = query.get('room') || 'start';
    let room = this.#rooms.get(name);
    if (!room) {
      room = new LiveRoom(name, query.get('sample') === 'hostile' ? 'hostile' : 'plain');
      this.#rooms.set(name, room);
    }
    return room;
  }

  /** The next window of that name finds everything as on the first day. */
  forget(query: URLSearchParams): void {
    this.#rooms.delete(this.of(query).name);
  }

  /** The same for every room. */
  forgetAll(): void {
    this.#rooms.clear();
  }
}
