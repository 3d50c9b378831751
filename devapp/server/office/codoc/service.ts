// The server's live documents, and what a path of the service knows about the call that it answers.
import type {
  CodocPosts,
  CodocQueries,
  FolderLiveSource,
  LetterLiveSource,
  LiveRole,
  Person,
} from '../../../../viewer/codoc/service.ts';
import type { Refusal } from '../../types.ts';
import type { LiveDocument } from './document.ts';
import type { ExchangeRules } from './exchange.ts';
import { WHOLE } from './refusals.ts';

export interface CodocService {
  /** Everybody who may be given a document. */
  people: Person[];
  documents: LiveDocument[];
  rules: ExchangeRules;
}

export const freshService = (people: Person[]): CodocService => ({
  people,
  documents: [],
  rules: { moves: true, kept: 30_000, refuseNext: new Map() },
});

/** What tells a file or a letter from others. */
type Origin = Pick<FolderLiveSource, 'pid' | 'rel'> | Pick<LetterLiveSource, 'letter_id'>;

const isSame = (a: Origin, b: Origin) =>
  'letter_id' in a
    ? 'letter_id' in b && a.letter_id === b.letter_id
    : 'pid' in b && a.pid === b.pid && a.rel.toLowerCase() === b.rel.toLowerCase();

/** The live document of a file or letter, while it is shared. */
export const sharedFrom = ({ documents }: CodocService, src: Origin): LiveDocument | undefined =>
  documents.find((doc) => !doc.ended && doc.src && isSame(doc.src, src));

export type Paths = CodocQueries & CodocPosts;

export interface Call {
  service: CodocService;
  me: Person;
  /** Milliseconds. */
  now: number;
}

export interface DocumentCall extends Call {
  doc: LiveDocument;
  role: LiveRole;
}

/** What answers some of the paths. */
export type Handlers<Names extends keyof Paths, At> = {
  [Name in Names]: (ask: Paths[Name]['ask'], at: At) => Paths[Name]['answer'] | Refusal;
};

/** The document with this person's role in it. */
export function opened(call: Call, id: unknown): DocumentCall | Refusal {
  const doc = call.service.documents.find((one) => one.id === Number(id));
  if (!doc) return WHOLE.not_found();
  const role = doc.roles.get(call.me.eid);
  return role ? { ...call, doc, role } : WHOLE.forbidden();
}

export function whyNotWritable({ doc, role }: DocumentCall): Refusal | null {
  if (doc.ended) return WHOLE.ended();
  return role === 'view' ? WHOLE.read_only() : null;
}
