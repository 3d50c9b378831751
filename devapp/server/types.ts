// How a file in this folder plays a part of the app's server.
//
// A file is named after its capability or, where it also configures a screen, after that screen's folder in
// viewer/. It joins by itself: services.ts reads the exports that `ServiceFile` lists. Where two screens send actions
// of one name, the file named like the calling screen answers. Example, marks.ts:
//
//   export const actions: Service<Pick<SubmittalActions, 'gm_get' | 'gm_put'>> = {
//     gm_get: ({ since }, ctx) => { const set = marks(ctx.room); return { rev: set.rev, … }; },
//     gm_put: (ask, ctx) => refuse('closed', 'This submittal is closed.', 'هذا المخطط مغلق.'),
//   };
//   const marks = (room: Room) => room.part('marks', () => ({ rev: 0, list: [] as TeamMark[] }));

/**
 * Who uses a window. The address chooses: `role=technician`, `who=Omar` for another name than the usual, and
 * `without=upload,lead` to take rights of the role away.
 */
export interface Person {
  /** The employee's number: the same for the same name. */
  eid: number;
  name: string;
  role: Role;
  /** False for the customer. */
  staff: boolean;
  can(right: Right): boolean;
}

export type Role = 'manager' | 'engineer' | 'technician' | 'customer';

/** What people may do; which role holds which right stands in people.ts. */
export type Right =
  /** Leads the group's marks: changes anybody's, saves the marked PDF. */
  | 'lead'
  /** Decides on a submittal: request changes, reject. */
  | 'decide'
  /** Chooses the submittal and runs of the workshop screens for everyone. */
  | 'choose-source'
  /** Approves a submittal in the customer's name. */
  | 'approve-for-customer'
  /** Marks wires and items done. */
  | 'mark-done'
  /** Takes back what somebody else marked done. */
  | 'undo-anybody'
  /** Asks for a new 3D export, removes parts for everyone. */
  | 'manage-3d'
  /** Edits Word documents and workbooks, and has them converted. */
  | 'edit-documents'
  /** Has an old format converted for viewing. */
  | 'view-documents'
  /** Looks into project folders, and saves into them. */
  | 'browse-folders'
  | 'upload'
  /** Writes and releases numbered letters, e-mails them, sends them by WhatsApp. */
  | 'write-letters'
  | 'mail-letters'
  | 'whatsapp-letters';

/** Everything the server remembers for one `room=` name. Windows that name the same room share it. */
export interface Room {
  name: string;
  /** Which project the room shows: the plain sample or its twin full of hostile texts (`sample=hostile`). */
  sample: 'plain' | 'hostile';
  /** A service's own state in this room, made on first use and kept while the server runs. */
  part<T>(name: string, fresh: () => T): T;
}

/** What a handler knows about the call it answers. */
export interface Context {
  room: Room;
  person: Person;
  /** The folder of the calling page: "submittal", "layout3d" … */
  screen: string;
  /** What the page was opened with: `lang`, `theme` and whatever else its address says. */
  query: URLSearchParams;
  /** A byte value that travelled with the call. Throws when it is missing. */
  bytes(name: string): Uint8Array;
  /** Whether a byte value of this name travelled with the call. */
  brought(name: string): boolean;
  /** Reports progress to the page; without a percent the length is unknown. */
  progress(text: string, percent?: number): void;
  /** Milliseconds since 1970. */
  now(): number;
  /** The address under which the page reads a file that some service's `files` gives out. */
  address(kind: FileKind, key: string): string;
  /** Where the pages come from: "http://localhost:5173". */
  origin: string;
  /** The person's phone or tablet. */
  device: Device;
}

/** What the app does outside the page. Each promise settles when the person is through with it. */
export interface Device {
  /** Opens another screen on top, its address made of `query`; settles when the person comes back. */
  openScreen(ask: { screen: string; query?: Record<string, string | number> }): Promise<void>;
  /** The share sheet for a byte value of this call or a file of the local origin; false when the person cancels. */
  share(ask: { name: string } & ({ slot: string } | { url: string })): Promise<boolean>;
  /** The file picker; null when the person cancels. */
  pickFile(ask?: { accept?: string }): Promise<{ name: string; bytes: Uint8Array } | null>;
  /** An address outside the app. */
  openUrl(ask: { url: string }): Promise<void>;
  /** Puts the screen away into a bubble; a tap on the bubble opens it again with `query` changed so. */
  minimize(ask: { query: Record<string, string | number> }): Promise<void>;
  /** A short buzz. */
  haptic(ask?: { kind?: string }): Promise<void>;
}

/** A failure that the page shows to the person. */
export interface Refusal {
  ok: false;
  code: string;
  error: string;
  error_ar: string;
  status?: number;
}

/** A failed answer with its code and its sentence in both languages. */
export function refuse(code: string, error: string, error_ar: string, status?: number): Refusal {
  return { ok: false, code, error, error_ar, ...(status === undefined ? {} : { status }) };
}

/** One handler for each action of a screen's typed list. `ok: true` is added to the answer by itself. */
export type Service<Actions> = {
  [Name in keyof Actions]: Actions[Name] extends { ask: infer Ask; answer: infer Answer }
    ? (ask: Ask, ctx: Context) => Given<Answer> | Refusal | Promise<Given<Answer> | Refusal>
    : never;
};

/** The answer's own fields: `ok` may be left out. */
type Given<Answer> = Omit<Answer, 'ok'> & { ok?: true };

/** The folders of the app's local origin: `/doc/<key>`, `/model/<key>`, `/page/<key>`. */
export type FileKind = 'doc' | 'model' | 'page';

export interface ServedFile {
  type: string;
  bytes: Uint8Array;
}

/** What a file of this folder may export. */
export interface ServiceFile {
  // biome-ignore lint/suspicious/noExplicitAny: each service types its own questions and answers
  actions?: Record<string, (ask: any, ctx: Context) => unknown>;
  /** No other screen gets its actions: they mean something else by the same names. */
  ownScreenOnly?: boolean;
  /** The start configuration of the screen named like the file; `lang` and `theme` are added by themselves. */
  config?: (ctx: Context) => object | Promise<object>;
  /** Keys that every screen's start configuration gets. */
  everyConfig?: (ctx: Context) => object | Promise<object>;
  /** Files of the local origin; null when the key is unknown. */
  files?: Partial<
    Record<FileKind, (key: string, ctx: Context) => ServedFile | null | Promise<ServedFile | null>>
  >;
}
