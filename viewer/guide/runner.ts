// Decides which guides are due on a page, and shows them in turn.
import { timedActionsOf } from '../bridge/time-limit.ts';
import { askToHide, dressButton, makeButton } from './button.ts';
import { type GuideTheme, showToast } from './layer.ts';
import { type Job, showGuide } from './player.ts';
import { type GuideActions, type GuideConfig, type GuideRecord, readGuides } from './record.ts';
import { sheetIsOpen } from './target.ts';
import { t, texts } from './texts.ts';

/** The feature guides of a page, published as `window.VaroGuide`. Pages call nothing: the runner starts by itself. */
export interface VaroGuide {
  /** `start` in the given language: "ar" is Arabic, anything else English. */
  run(guides: unknown, lang?: string): void;
  /** Queues guides for their first showing, each id once per page load. */
  start(guides: unknown): void;
  /** Plays all guides of the screen again, unless one is open. */
  replay(): void;
  isOpen(): boolean;
}

/** Time for the page to build what the guides point at. */
const START_MS = 700;
const PAUSE_MS = 250;
const FIRST_WAIT = 8000;
const REPLAY_WAIT = 2500;

/** Makes the runner of a page; `configure` takes every configuration that the app delivers. */
export function createRunner(): { guide: VaroGuide; configure: (config: GuideConfig) => void } {
  let theme: GuideTheme = 'device';
  let replayable: GuideRecord[] = [];
  let started = false;
  /** Away by configuration or by the user. */
  const hidden = { byApp: false, byUser: false };
  let button: HTMLButtonElement | null = null;
  let busy = false;
  const queue: Job[] = [];
  /** The ids offered for a first showing since the page was loaded, shown or not. */
  const offered = new Set<string>();
  let hideAsked = false;

  const call = timedActionsOf<GuideActions>({ openEnded: [] });
  const log = (text: string) => window.VaroBridge.log(`[guide] ${text}`);

  function configure(config: GuideConfig): void {
    speak(config.lang);
    theme = readTheme(config.guide_theme || config.theme);
    replayable = readGuides(config.guides_all);
    hidden.byApp = config.guide_fab_hidden === true;
    if (replayable.length > 0 && !started) {
      started = true;
      setTimeout(() => void showDue(config.guides), START_MS);
    }
    updateButton();
  }

  async function showDue(guides: unknown): Promise<void> {
    if (Array.isArray(guides)) return start(guides);
    if (!window.VaroBridge.inApp) return;
    const answer = await call('guide_list', {});
    if (answer.ok) start(answer.guides);
  }

  function start(guides: unknown): void {
    const fresh = readGuides(guides).filter(({ id }) => !offered.has(id) && offered.add(id));
    enqueue(fresh.map((guide) => ({ guide, replay: false, firstWait: FIRST_WAIT })));
  }

  function replay(): void {
    if (!busy) enqueue(replayable.map((guide) => ({ guide, replay: true, firstWait: REPLAY_WAIT })));
  }

  function enqueue(jobs: Job[]): void {
    queue.push(...jobs);
    void showNext();
  }

  async function showNext(): Promise<void> {
    if (busy) return;
    if (queue.length > 0 && sheetIsOpen()) return void setTimeout(() => void showNext(), PAUSE_MS);
    const job = queue.shift();
    button?.classList.toggle('vg-covered', !!job && !aboutButton(job.guide));
    if (!job) return;
    busy = true;
    const result = await showGuide(job, theme, log);
    busy = false;
    updateButton();
    if (result === 'covered') queue.unshift(job);
    else if (result) void report(job.guide.id, result);
    else if (result === '' && job.replay) {
      showToast(
        t(
          'Nothing to show on this screen right now — open the part of the screen with the new feature and try again.',
        ),
      );
    }
    setTimeout(() => void showNext(), PAUSE_MS);
  }

  async function report(id: string, result: 'done' | 'skipped'): Promise<void> {
    const answer = await call('guide_done', { id, result });
    if (!answer.ok) log(`guide_done ${id}: ${answer.error ?? ''}`);
  }

  function speak(lang: string | undefined): void {
    texts.speak(lang === 'ar' ? 'ar' : 'en');
  }

  /** Puts the button up or takes it away, as the configuration and the user want it now. */
  function updateButton(): void {
    if (replayable.length === 0 || hidden.byApp || hidden.byUser) {
      button?.remove();
      button = null;
      return;
    }
    button ??= makeButton({ tap: tapButton, hold: () => void holdButton() });
    dressButton(button, theme);
  }

  function tapButton(): void {
    if (busy) button!.title = t('A guide is already open');
    else replay();
  }

  async function holdButton(): Promise<void> {
    if (busy || hideAsked) return;
    hideAsked = true;
    const hide = await askToHide(theme);
    hideAsked = false;
    if (!hide) return;
    if (window.VaroBridge.inApp && !(await call('guide_fab_hide', { hide: true })).ok) {
      showToast(t('The ❓ button could not be hidden — try again.'));
      return;
    }
    hidden.byUser = true;
    updateButton();
    showToast(t('The ❓ button is hidden. Bring it back from Settings → Appearance → Guide button (❓).'));
  }

  return {
    guide: {
      run(guides, lang) {
        if (lang) speak(lang);
        start(guides);
      },
      start,
      replay,
      isOpen: () => busy,
    },
    configure(config) {
      try {
        configure(config);
      } catch (failure) {
        log(`init: ${failure instanceof Error ? failure.message : failure}`);
      }
    },
  };
}

const aboutButton = (guide: GuideRecord) => guide.steps.some(({ target }) => target === '.vg-fab');

function readTheme(theme: string | undefined): GuideTheme {
  return theme === 'dark' || theme === 'light' ? theme : 'device';
}
