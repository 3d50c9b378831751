// The host object: all that the drawing tool asks of its surroundings. The app's is built in host/; another host may
// leave the optional members out, and the tool then takes its own way.
import type { BridgeResult } from '../../bridge/contract.ts';
import type { PdfWriter } from '../../kit/pdf-writer.ts';
import type { ServerReads, ServerWrites } from '../actions.ts';
import type { IconName } from './icons.ts';
import type { WizardItem, WizardOptions } from './orvel.ts';
import type { Numeric } from './values.ts';

/** With `noAnswer` a failure is no verdict: the call may or may not have reached the server. */
export type ApiResult<Answer extends object = Record<string, unknown>> = BridgeResult<Answer> & {
  noAnswer?: boolean;
};

/** A question that got no answer. Nothing may be decided as if the server had said no. */
export const unanswered = (answer?: ApiResult<object> | null) =>
  !answer || (!answer.ok && Boolean(answer.noAnswer || answer.code === 'offline'));

export interface ApiOptions {
  method?: string;
  /** An object, or text that is JSON already. */
  body?: object | string;
}

export type ToastKind = 'ok' | 'err' | 'info' | 'warn';

export interface WindowOptions {
  icon?: IconName;
  title?: string;
  /** Markup, inserted as it is. The tool gives empty roots and paints into them. */
  body?: string;
  footer?: string;
  /** Over another window, one of at most 420 px is a bottom sheet, about `height` high. */
  width?: number;
  height?: number;
  /** Asked before the window closes. With false it stays, until it is closed again. */
  mayClose?(): boolean;
  onClose?(): void;
}

export interface DocWindow {
  /** Its title is the `h1` in `.win-head`, its footer `.win-foot`. */
  el: HTMLElement;
  body: HTMLElement;
  front(): boolean;
  close(): void;
}

export interface QuestionOptions {
  title?: string;
  yes?: string;
  no?: string;
  danger?: boolean;
  /** It comes up by itself while the user works: a tap beside it was meant for the page, and answers nothing. */
  unasked?: boolean;
  /** Runs on No, on a tap beside the question, and on Back. */
  onNo?(): void;
  /** A newer question took its place. Neither answer runs then. */
  onReplaced?(): void;
}

export interface Host {
  lang: string;
  /** The tool's view-only mode. False in the app, where fingers edit. */
  phone: boolean;
  /** The last resort of the tool's dictionaries. */
  t?(english: string): string;
  esc(text: unknown): string;
  /** An icon as markup. */
  icon(name: string): string;
  toast(message: string, kind?: ToastKind): void;
  /** Never rejects. */
  api(path: string, options?: ApiOptions): Promise<ApiResult>;
  docWindow(options: WindowOptions): DocWindow;
  confirm(message: string, onYes: () => void, options?: QuestionOptions): void;
  loadPdfLib(): Promise<PdfWriter>;
  /** Tells whether leaving the page would lose work, so that the app asks before it leaves by itself. */
  setDirty?(dirty: boolean): void;
  pdfView?(base64: string, name?: string, title?: string): void;
  /** The address of the title block's logo. */
  logo?: string;
  canOrvelEdit?(): boolean;
  /** Of another editor of the same panel, open beside the tool. */
  orvelEditorState?(panelId: number): { open: boolean; dirty: boolean; other_dirty: boolean };
  /** The host's own picker of an item to add. It settles with nothing when the user cancels. */
  orvelAddWizard?(options: WizardOptions): Promise<WizardItem | null | undefined>;
  /** Opens the host's upload of a datasheet and answers a handle of it, or nothing when the user may not. */
  dsUpload?(code: string, onUploaded: () => void): unknown;
  /** May upload datasheets. */
  dsCan?(): boolean;
  onDrawingChanged?(panelId: number, drawing: { id?: Numeric } | null): void;
  onPanelOrvelChanged?(panelId: number, answer: object): void;
  /** The key of a panel's status chip as the host knows it, and its own markup for that chip. */
  stateOf?(panelId: number): string;
  chipHtml?(panelId: number): string;
  /** The host's own list of the queued panels. */
  queueMenu?(
    button: HTMLElement,
    queue: { ids: number[]; current: number; names: Record<number, string>; pick(panelId: number): void },
  ): void;
  closeQueueMenu?(): void;
}

/** Calls one of a host's optional members. One that throws counts as missing. */
export function unlessItThrows<T>(call: () => T): T | undefined {
  try {
    return call();
  } catch {
    return undefined;
  }
}

/** GET. The query's members are written in their order; those that are undefined are left out. */
export function serverRead<Path extends keyof ServerReads>(
  host: Host,
  path: Path,
  query: ServerReads[Path]['ask'],
) {
  const pairs = Object.entries(query).filter(([, value]) => value !== undefined);
  const text = pairs.map(([name, value]) => `${name}=${encodeURIComponent(String(value))}`).join('&');
  return host.api(text ? `${path}?${text}` : path) as Promise<ApiResult<ServerReads[Path]['answer']>>;
}

/** POST. */
export function serverWrite<Path extends keyof ServerWrites>(
  host: Host,
  path: Path,
  body: ServerWrites[Path]['ask'],
) {
  return host.api(path, { method: 'POST', body }) as Promise<ApiResult<ServerWrites[Path]['answer']>>;
}
