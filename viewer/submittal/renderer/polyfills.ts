/**
 * What the PDF library uses and web views from Chromium 102 and Safari 16 on lack, as far as the library uses it.
 * Imported before the library, on the page and in its workers; newer web views pass through it in no time.
 */

function lacking(target: object, members: object): void {
  // Own keys include symbols, so the `Symbol.asyncIterator` member at the end of this file is
  // carried over too.
  for (const name of Reflect.ownKeys(members)) {
    // `in` also finds inherited members. Whatever the web view already has stays as it is, even if
    // it behaves differently from the version here.
    if (name in target) continue;
    const member = Object.getOwnPropertyDescriptor(members, name)!;
    // Hidden from enumeration like a built-in: otherwise a `for...in` over any array would also
    // meet `toSpliced`.
    Object.defineProperty(target, name, { ...member, enumerable: false });
  }
}

lacking(Promise, {
  withResolvers<T>() {
    let resolve!: (value: T | PromiseLike<T>) => void;
    let reject!: (reason: unknown) => void;
    const promise = new Promise<T>((yes, no) => {
      resolve = yes;
      reject = no;
    });
    return { promise, resolve, reject };
  },
  // `work` runs inside the executor, so an error it throws at once becomes a rejection, and a
  // promise it returns is followed.
  try: (work: (...args: unknown[]) => unknown, ...args: unknown[]) =>
    new Promise((resolve) => resolve(work(...args))),
});

const getOrInsert = {
  getOrInsert<K, V>(this: Map<K, V>, key: K, value: V): V {
    if (!this.has(key)) this.set(key, value);
    return this.get(key)!;
  },
  getOrInsertComputed<K, V>(this: Map<K, V>, key: K, make: (key: K) => V): V {
    // Asks `has` rather than comparing with undefined: a stored undefined counts as present, and
    // `make` does not run again for it.
    if (!this.has(key)) this.set(key, make(key));
    return this.get(key)!;
  },
};
lacking(Map.prototype, getOrInsert);
lacking(WeakMap.prototype, getOrInsert);

lacking(Set.prototype, {
  intersection<T>(this: Set<T>, other: ReadonlySet<T>) {
    return new Set([...this].filter((member) => other.has(member)));
  },
});

/**
 * Two steps up from an array's iterator lies the prototype that built-in iterators and generators
 * share. Members put there also work on `map.values()` and on what `filter` and `map` below
 * return, so calls can be chained.
 */
const iterators = Object.getPrototypeOf(Object.getPrototypeOf([].values()));
lacking(globalThis, { Iterator: Object.assign(function Iterator() {}, { prototype: iterators }) });
lacking(iterators, {
  // A generator, so members are tested one by one as the caller asks for them, and nothing is read
  // before the first request.
  *filter<T>(this: Iterable<T>, wanted: (member: T) => boolean) {
    for (const member of this) if (wanted(member)) yield member;
  },
  *map<T, U>(this: Iterable<T>, change: (member: T) => U) {
    for (const member of this) yield change(member);
  },
  find<T>(this: Iterable<T>, wanted: (member: T) => boolean) {
    for (const member of this) if (wanted(member)) return member;
    return undefined;
  },
  some<T>(this: Iterable<T>, wanted: (member: T) => boolean) {
    for (const member of this) if (wanted(member)) return true;
    return false;
  },
  toArray<T>(this: Iterable<T>) {
    return [...this];
  },
});

lacking(Array.prototype, {
  toSpliced<T>(this: T[], start: number, count: number, ...added: T[]) {
    const copy = [...this];
    copy.splice(start, count, ...added);
    return copy;
  },
});

lacking(Math, {
  sumPrecise(values: Iterable<number>) {
    let sum = 0;
    for (const value of values) sum += value;
    return sum;
  },
});

lacking(Uint8Array, {
  // `atob` gives one character per byte, with codes from 0 to 255, so each code is the byte
  // itself.
  fromBase64: (text: string) => Uint8Array.from(atob(text), (sign) => sign.charCodeAt(0)),
});
lacking(Uint8Array.prototype, {
  toBase64(this: Uint8Array) {
    return btoa(Array.from(this, (byte) => String.fromCharCode(byte)).join(''));
  },
  toHex(this: Uint8Array) {
    // Two digits for every byte: 10 becomes "0a". Without the padding, 1 followed by 0 would read
    // "10", the same as the single byte 16.
    return Array.from(this, (byte) => byte.toString(16).padStart(2, '0')).join('');
  },
});
lacking(ArrayBuffer.prototype, {
  transferToFixedLength(this: ArrayBuffer, length = this.byteLength) {
    return this.slice(0, length);
  },
});

lacking(URL, {
  parse(address: string, base?: string) {
    try {
      return new URL(address, base);
    } catch {
      return null;
    }
  },
});

lacking(AbortSignal, {
  any(signals: Iterable<AbortSignal>) {
    const all = new AbortController();
    for (const signal of signals) {
      const abort = () => all.abort(signal.reason);
      // A signal that has aborted already sends no further event, so its reason is passed on here.
      // Later calls change nothing: the first reason stays.
      if (signal.aborted) abort();
      else signal.addEventListener('abort', abort, { once: true, signal: all.signal });
    }
    return all.signal;
  },
});

const bytes = {
  async bytes(this: Response | Blob) {
    return new Uint8Array(await this.arrayBuffer());
  },
};
lacking(Response.prototype, bytes);
lacking(Blob.prototype, bytes);

lacking(ReadableStream.prototype, {
  async *[Symbol.asyncIterator](this: ReadableStream) {
    const reader = this.getReader();
    let ended = false;
    try {
      for (;;) {
        const { done, value } = await reader.read();
        ended = done;
        if (done) return;
        yield value;
      }
    } finally {
      // A loop left early cancels the stream, as the built-in iterator does.
      if (!ended) await reader.cancel();
      // Comes after the cancelling, which needs the reader to hold its lock still.
      reader.releaseLock();
    }
  },
});

/**
 * Makes the file a module, so that names such as `bytes` and `iterators` stay its own.
 */
export {};
