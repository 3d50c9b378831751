// What the person and the screens can make the phone do. Every command changes the state and paints it.
import { basics, type Phone } from '../host/phone.ts';
import { devices } from './choices.ts';
import { type OpenScreen, openable, type ShellState } from './state.ts';

/** What has the focus in a page or in a frame of it. */
function focusedIn({ document }: Window): Element | null {
  let focused = document.activeElement;
  while (focused && 'contentDocument' in focused)
    focused = (focused as HTMLIFrameElement).contentDocument?.activeElement ?? null;
  return focused;
}

export function createPhone(state: ShellState, paint: () => void) {
  const frameOf = (screen: OpenScreen) =>
    document.querySelector<HTMLIFrameElement>(`iframe[data-screen="${screen.id}"]`)?.contentWindow;

  const top = () => state.stack.at(-1);

  function raiseKeyboard(up: boolean) {
    const screen = top();
    state.keyboard = up && screen !== undefined;
    if (screen) frameOf(screen)?.__varoKb?.(state.keyboard ? devices[state.choices.device].keyboard : 0);
    paint();
  }

  function open(name: string, query: OpenScreen['query'] = {}, closed?: () => void) {
    state.stack.push(openable(name, query, closed));
    state.keyboard = false;
    paint();
  }

  function drop(screen: OpenScreen) {
    state.stack = state.stack.filter((other) => other !== screen);
    state.leaving = false;
    state.keyboard = false;
    screen.closed();
    paint();
  }

  /** Leaves the screen, after a question when unsent work would be lost. */
  function leave(screen = top(), sure = false) {
    if (!screen) return;
    if (sure || !screen.dirty) drop(screen);
    else {
      state.leaving = true;
      paint();
    }
  }

  /** Keyboards come by themselves when a text box is tapped, or a text that is edited in a frame of the page. */
  function watchTyping(page: Window) {
    const types = (target: EventTarget | null) =>
      (target as HTMLElement | null)?.isContentEditable ||
      ((target as Element | null)?.matches?.(
        'textarea, input:not([type]), input:is([type=text], [type=search], [type=number], [type=password])',
      ) ??
        false);
    const lower = () => {
      // A mouse takes the focus when it goes down: the button under it must not move away before it comes up.
      setTimeout(() => {
        if (state.keyboard && !types(focusedIn(page))) raiseKeyboard(false);
      }, 300);
    };
    page.addEventListener('focusin', (event) => types(event.target) && raiseKeyboard(true));
    page.addEventListener('focusout', lower);
    page.addEventListener('focus', lower);
    page.addEventListener('blur', () => {
      const isInFrame = focusedIn(page) !== page.document.activeElement;
      if (isInFrame && types(focusedIn(page))) raiseKeyboard(true);
    });
  }

  window.phoneOf = (page): Phone => {
    const id = Number(page.frameElement?.getAttribute('data-screen'));
    const mine = () => state.stack.find((screen) => screen.id === id);
    watchTyping(page);
    return {
      ...basics,
      get trouble() {
        return state.trouble;
      },
      close: () => leave(mine()),
      setDirty(dirty) {
        const screen = mine();
        if (screen) screen.dirty = dirty;
      },
      openScreen({ screen, query }) {
        const { guides, colleague } = mine()?.query ?? {};
        const kept = { ...(guides && { guides }), ...(colleague && { colleague }) };
        return new Promise((closed) => open(screen, { ...kept, ...query }, closed));
      },
      async minimize({ query }) {
        const screen = mine();
        if (!screen) return;
        state.bubble = { name: screen.name, query: { ...screen.query, ...query } };
        // The page answers the app before it goes.
        setTimeout(drop, 200, screen);
      },
    };
  };

  return {
    open,
    leave,
    raiseKeyboard,
    /** The Back key: the page closes something of its own, or the app leaves the screen. */
    back() {
      const screen = top();
      if (state.leaving) {
        state.leaving = false;
        paint();
      } else if (state.keyboard) raiseKeyboard(false);
      else if (screen && !frameOf(screen)?.__varoBack?.()) leave(screen);
    },
    /** Puts another app in front of this one, or takes it away; the pages are told. */
    background(on: boolean) {
      state.background = on;
      for (const screen of state.stack) frameOf(screen)?.__varoPush?.('bg', { on });
      paint();
    },
    stay() {
      state.leaving = false;
      paint();
    },
    openBubble() {
      if (!state.bubble) return;
      const { name, query } = state.bubble;
      state.bubble = null;
      open(name, query);
    },
  };
}

export type PhoneCommands = ReturnType<typeof createPhone>;
