import { recall, remember } from '../../viewer/kit/storage.ts';
import type { Role } from '../server/types.ts';

/** The sizes in CSS pixels of the devices to try, and how much of them their keyboard covers. */
export const devices = {
  phone: { name: 'Phone', width: 390, height: 844, keyboard: 300 },
  small: { name: 'Small phone', width: 360, height: 640, keyboard: 250 },
  side: { name: 'On its side', width: 844, height: 390, keyboard: 190 },
  tablet: { name: 'Tablet', width: 1180, height: 820, keyboard: 330 },
} as const;

/** What a visitor chose. It stands in the page's address, so a link opens the same view; the rest is remembered. */
export interface Choices {
  device: keyof typeof devices;
  lang: 'en' | 'ar';
  theme: 'light' | 'dark';
  role: Role;
  /** Windows that name the same room share the server's state. */
  room: string;
  /** "hostile" shows the sample project's twin whose texts try to break the screens. */
  sample: 'plain' | 'hostile';
}

const usual: Choices = {
  device: 'phone',
  lang: 'en',
  theme: 'light',
  role: 'manager',
  room: 'start',
  sample: 'plain',
};

const KEY = 'standin.choices';

/** The choices of an address, then those remembered, then the usual ones; and what else the address says. */
export function readChoices(search: string): {
  choices: Choices;
  screen: string;
  more: Record<string, string>;
} {
  const { screen = '', ...address } = Object.fromEntries(new URLSearchParams(search));
  let kept: Partial<Choices> = {};
  try {
    kept = JSON.parse(recall(KEY) ?? '{}');
  } catch {
    // Kept by an older version: start as usual.
  }
  const choices = { ...usual, ...kept };
  const more: Record<string, string> = {};
  for (const [name, value] of Object.entries(address)) {
    if (Object.hasOwn(usual, name)) Object.assign(choices, { [name]: value });
    else more[name] = value;
  }
  if (!Object.hasOwn(devices, choices.device)) choices.device = usual.device;
  return { choices, screen, more };
}

/** Remembers the choices and gives the address that opens the same view. */
export function keepChoices(choices: Choices, screen: string, more: Record<string, string>): string {
  // The room is the window's own business: another window starts in the common one.
  remember(KEY, JSON.stringify({ ...choices, room: undefined }));
  const changed = Object.entries(choices).filter(([name, value]) => value !== usual[name as keyof Choices]);
  const query = new URLSearchParams({
    ...(screen ? { screen } : {}),
    ...Object.fromEntries(changed),
    ...more,
  });
  return query.size ? `?${query}` : location.pathname;
}
