// Shows the source strip of both workshop screens, until these screens are there to show it themselves.
import '../../viewer/kit/theme.css';
import './strip.css';
import { actionsOf } from '../../viewer/bridge/actions.ts';
import type { InitConfig } from '../../viewer/bridge/contract.ts';
import { createPoll } from '../../viewer/kit/poll.ts';
import { applyLanguageAndTheme } from '../../viewer/kit/start.ts';
import { createToast } from '../../viewer/kit/toast.ts';
import type { StripPageActions } from './actions.ts';

const call = actionsOf<StripPageActions>();
const toast = createToast(document.querySelector('.toast-place')!, () => 4000);

/**
 * `as const` keeps `scr` as the literals that the `panels` action accepts. Each `id` must match an
 * element in the page that holds an h1 and a .strip.
 */
const screens = [
  { id: 'install', scr: 'inst', en: 'Install one by one', ar: 'التركيب بندًا بندًا' },
  { id: 'wire', scr: 'wire', en: 'Wire one by one', ar: 'التوصيل سلكًا سلكًا' },
] as const;

window.VaroBridge.onInit((config: InitConfig & { client?: boolean }) => {
  const { language } = applyLanguageAndTheme(config);

  // Asks for one strip after the other. A failed answer skips that strip, which stays as last
  // painted, and the next is still asked for.
  async function read(): Promise<void> {
    for (const { id, scr } of screens) {
      const answer = await call('panels', { scr });
      if (!answer.ok) continue;
      window.VaroSrc.paint(document.querySelector<HTMLElement>(`#${id} .strip`), answer.src, {
        scr,
        ar: language === 'ar',
        client: !!config.client,
        toast,
        // A change in one strip reads both again, so the other does not wait for the next poll.
        onChange: () => void read(),
      });
    }
  }

  // The headings are set once per init, as only the configuration decides the language; polling
  // repaints just the strips.
  for (const screen of screens) document.querySelector(`#${screen.id} h1`)!.textContent = screen[language];
  void read();
  // What somebody chooses in another window shows here too.
  createPoll({ every: 5000, ask: read }).start();
});
