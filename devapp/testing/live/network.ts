// One window's line to the server, as bad as a phone's: requests and answers get lost, come late or twice.
import type { SyncResult } from '../../../viewer/codoc/engine.ts';
import type { SyncRequest } from '../../../viewer/codoc/service.ts';
import type { Chance } from './chance.ts';
import type { Clock } from './clock.ts';

/** The server's answer at that moment. */
export type Ask = (body: SyncRequest) => SyncResult;

const overTheWire = <Value>(value: Value): Value => JSON.parse(JSON.stringify(value));

const FATES = {
  arrives: 80,
  /** The server never hears of it. */
  'is lost': 4,
  /** The server acts, but the screen is told nothing. */
  'loses its answer': 5,
  /** The screen gives up on it, and then it arrives after all. */
  straggles: 3,
  'arrives twice': 4,
  'is answered late': 4,
};

export class Line {
  /** Since the meeting is calm: nothing goes wrong any more. */
  calm = false;
  #offlineUntil = 0;

  constructor(
    private readonly clock: Clock,
    private readonly chance: Chance,
    private readonly ask: Ask,
    private readonly note: (what: string) => void,
  ) {}

  cut(ms: number): void {
    this.#offlineUntil = this.clock.now() + ms;
  }

  request = async (_path: string, body: SyncRequest): Promise<SyncResult | undefined> => {
    const { clock, chance } = this;
    await clock.wait(5 + chance.below(150));
    if (!this.calm && clock.now() < this.#offlineUntil) return this.#failure();
    const fate = this.calm ? 'arrives' : chance.weighted(FATES);
    if (fate !== 'arrives') this.note(`a request (${body.ops.length > 2 ? body.ops : 'no ops'}) ${fate}`);
    if (fate === 'is lost') {
      await clock.wait(chance.below(8000));
      return this.#failure();
    }
    if (fate === 'straggles') {
      clock.set(() => this.#answer(body), 300 + chance.below(6000));
      await clock.wait(chance.below(300));
      return this.#failure();
    }
    const answer = this.#answer(body);
    if (fate === 'arrives twice') clock.set(() => this.#answer(body), chance.below(4000));
    if (fate === 'is answered late') await clock.wait(chance.below(8000));
    await clock.wait(5 + chance.below(150));
    return fate === 'loses its answer' ? this.#failure() : answer;
  };

  #answer(body: SyncRequest): SyncResult {
    return overTheWire(this.ask(overTheWire(body)));
  }

  /** The app says so, says nothing, or breaks. */
  #failure(): SyncResult | undefined {
    const kind = this.chance.below(3);
    if (kind === 0) throw new Error('the network failed');
    return kind === 1 ? { ok: false, code: 'network' } : undefined;
  }
}
