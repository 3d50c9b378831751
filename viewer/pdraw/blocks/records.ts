// Symbols as the block editor holds them: read from the server's list, made new, copied, searched and sent back.
import type { SymbolSave } from '../actions.ts';
import type { StoredSymbol, SymbolGeometry, SymbolRecord } from '../base/symbol.ts';
import { clone, head, int, isObj, num, sameJson, str, up, yes } from '../base/values.ts';
import { describeSymbol } from '../rules/library.ts';

/** Key and brand are as they were typed, and no list of the geometry is missing. */
export interface EditedSymbol extends SymbolRecord {
  geom: Required<SymbolGeometry>;
  /** Still listed here, but left out of drawings. */
  deleted: boolean;
  edited: boolean;
  /** The server keeps the version before the last save. */
  can_undo: boolean;
  /** 0 unless it belongs to the set that the library started with. */
  seed_ver: number;
  updated_by_name: string;
  updated_at: string;
}

/** The kinds of symbols with their labels. */
export const KINDS = {
  device: 'Device',
  front: 'Door item',
  infra: 'Infrastructure',
  enclosure: 'Enclosure',
  sld: 'Single-line symbol',
  annot: 'Annotation',
  misc: 'Other',
};

const LONGEST_KEY = 80;

function parsed(geom: unknown): unknown {
  try {
    return typeof geom === 'string' ? JSON.parse(geom) : clone(geom);
  } catch {
    return null;
  }
}

/** Members that the editor does not know stay, so that a save gives them back. */
function geometryOf(stored: StoredSymbol['geom']): EditedSymbol['geom'] {
  const read = parsed(stored);
  const geom = isObj(read) ? read : {};
  const entries = <Entry>(list: unknown) => (Array.isArray(list) ? list.filter(isObj) : []) as Entry[];
  return { ...geom, prims: entries(geom.prims), ports: entries(geom.ports), attrs: entries(geom.attrs) };
}

export function readRecord(stored: StoredSymbol): EditedSymbol {
  return {
    id: int(stored.id),
    key: str(stored.key),
    brand: str(stored.brand),
    ...describeSymbol(stored),
    geom: geometryOf(stored.geom),
    ver: int(stored.ver) || int(stored.sym_ver),
    deleted: yes(stored.deleted),
    edited: yes(stored.edited),
    can_undo: yes(stored.can_undo),
    seed_ver: int(stored.seed_ver),
    updated_by_name: str(stored.updated_by_name),
    updated_at: str(stored.updated_at),
  };
}

export const newSymbol = () => readRecord({ key: 'NEW_SYMBOL', name: 'New symbol', w: 50, h: 50 });

export function duplicateOf(symbol: EditedSymbol): EditedSymbol {
  const key = head(`${symbol.key}_COPY`, LONGEST_KEY);
  return { ...clone(symbol), id: 0, key, ver: 0, seed_ver: 0, deleted: false, can_undo: false };
}

/** The entries of this kind (empty: of any) in whose key, names or brand the search text occurs. */
export function matching(list: readonly EditedSymbol[], search: string, kind: string): EditedSymbol[] {
  const wanted = search.toLowerCase();
  const words = ({ key, name, name_ar, brand }: EditedSymbol) => [key, name, name_ar, brand].join(' ');
  return list.filter(
    (entry) => (!kind || entry.kind === kind) && words(entry).toLowerCase().includes(wanted),
  );
}

export function saveRequest(symbol: EditedSymbol): SymbolSave {
  const { id, key, brand, name, name_ar, kind, w, h, stretch, geom, ver } = symbol;
  return { id, key, brand, name, name_ar, kind, w, h, stretch, geom: JSON.stringify(geom), ver };
}

/** What a save stores of a symbol, with key and brand as the server may write them. */
function contentOf({ key, brand, name, name_ar, kind, w, h, stretch, geom }: EditedSymbol) {
  return {
    key: up(key).trim(),
    brand: brand.trim().toLowerCase(),
    ...{ name, name_ar, kind, w, h, stretch, geom },
  };
}

/** The entry of the list that holds what was sent, a new symbol under its new id. */
export function findSent(list: readonly EditedSymbol[], sent: SymbolSave): EditedSymbol | undefined {
  const content = contentOf(readRecord(sent));
  return list.find((entry) => (!sent.id || entry.id === sent.id) && sameJson(contentOf(entry), content));
}

/** Takes over what was typed or chosen in one of the symbol's own fields. */
export function setSymbolField(symbol: EditedSymbol, field: string, text: string): void {
  if (field === 'w' || field === 'h') symbol[field] = Math.max(0.5, num(text, symbol[field]));
  else Object.assign(symbol, { [field]: text });
}
