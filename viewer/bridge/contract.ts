/** What an action that went wrong answers with. Any of the texts may be missing. */
export interface BridgeFailure {
  ok: false;
  /** English text. */
  error?: string;
  /** Arabic text, shown instead of `error` when the screen is Arabic. */
  error_ar?: string;
  /** Short lower snake case code; the bridge itself uses "no_app" and "bridge". */
  code?: string;
  /** The server's answer status, when the app passes it on. */
  status?: number;
}

/**
 * The answer of every action. `ok` tells whether the answer's own fields can be relied on; a refusal may still
 * carry some of them.
 */
export type BridgeResult<Answer extends object = Record<string, unknown>> =
  ({ ok: true } & Answer) | (BridgeFailure & Partial<Omit<Answer, keyof BridgeFailure>>);

/** What the app hands every page at start. Each screen extends it with its own keys. */
export interface InitConfig {
  /** "ar" gives Arabic; any other value or none gives English. */
  lang?: string;
  /** "dark" gives the dark colours; any other value or none gives light. */
  theme?: string;
  /** True when no app is behind the page. */
  dev?: boolean;
}

/** A value that travels ahead of its action: bytes, a raw buffer, or a file whose bytes are still to be read. */
export type ByteValue = Uint8Array | ArrayBuffer | { arrayBuffer(): Promise<ArrayBuffer> };

/** Called for each progress report of one call, with the app's text and percent unchanged. */
export type ProgressCallback = (text: string, percent: number) => void;

/** The page's one channel to the native app, published as `window.VaroBridge`. */
export interface VaroBridge {
  /** True when the app stood behind the page as the bridge loaded. */
  readonly inApp: boolean;
  /** Writes one line to the app's log, or to the console when there is no app. */
  log(text: unknown): void;
  /**
   * Hands the configuration to the callback once: at once when it is already here, else when it arrives. A later
   * caller that also has to wait takes the place of an earlier one.
   */
  onInit<Config extends InitConfig = InitConfig>(callback: (config: Config) => void): void;
  /** Tells the app whether unsent work exists, so that it warns before the screen is left. */
  setDirty(dirty: boolean): void;
  /** Leaves the screen. */
  close(): void;
  /**
   * Runs one action in the app. The promise never rejects and has no time limit. Screens call through
   * `actionsOf`, which knows the fields of each action.
   */
  call<Answer extends object = Record<string, unknown>>(
    action: string,
    data?: object | null,
    blobs?: Record<string, ByteValue> | null,
    onProgress?: ProgressCallback | null,
  ): Promise<BridgeResult<Answer>>;
}

/** The object that the native app puts into the page before its scripts run. The bridge reads no return value. */
export interface VaroHost {
  /** The page waits for its configuration; the app answers with `__varoInit`. */
  ready(): void;
  log(text: string): void;
  setDirty(dirty: boolean): void;
  /** Starts the byte slot of that name. */
  chunkBegin(slot: string): void;
  /** Appends one piece of base64 text to the slot. */
  chunkAppend(slot: string, base64: string): void;
  /**
   * Runs an action whose slots are complete. The app answers exactly once with `__varoReply`, and may report
   * progress before that.
   */
  call(reqId: string, action: string, dataJson: string, slotsJson: string): void;
  close(): void;
}

declare global {
  interface Window {
    VaroBridge: VaroBridge;
    VaroHost?: VaroHost;
    /** The app delivers the configuration, as an object or as its JSON text. Others may wrap it. */
    __varoInit: (config?: object | string | null) => void;
    /** The app answers a call, with an object or its JSON text. */
    __varoReply: (reqId: string, result?: unknown) => void;
    __varoProgress: (reqId: string, text: string, percent: number) => void;
    /** The app tells the keyboard's height in CSS pixels. A page may put its own function here. */
    __varoKb: (px: unknown) => void;
    /** How many CSS pixels of the page the keyboard covers now. */
    __varoKbPx: number;
    /** The Android Back key: true when the page closed something, false when the app may leave the screen. */
    __varoBack?: () => boolean;
    /** News from the app, for the screens that take them. */
    __varoPush?: (name: string, data: unknown) => void;
  }
  interface WindowEventMap {
    /** The keyboard inset was measured again; the detail is `__varoKbPx`. */
    varokb: CustomEvent<number>;
  }
}
