// The stand-in's own page for the source strip.
import type { StripPageActions } from '../strip/actions.ts';
import { sourceBlock } from './sources.ts';
import type { Context, Service } from './types.ts';

export const config = ({ person }: Context) => ({ client: person.can('approve-for-customer') });

export const actions: Service<StripPageActions> = {
  panels: ({ scr }, ctx) => ({ src: sourceBlock(ctx, scr) }),
};
