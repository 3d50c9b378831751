// Pictures that the 3D page takes: to share, and for a price request.
import { createHash } from 'node:crypto';
import type { CapturePicture, Layout3dActions } from '../../viewer/layout3d/actions.ts';
import { type Context, refuse, type Service } from './types.ts';

/** A price request takes no more. */
const MOST = 12;
const LARGEST = 1_000_000;

interface Shot extends CapturePicture {
  sum: string;
}

/** The pictures of the price request; an address's `capture=4` says how many it had before. */
const request = ({ room, query }: Context) =>
  room.part('price request', () => ({
    shots: Array.from(
      { length: Number(query.get('capture')) || 0 },
      (_, i): Shot => ({ id: i + 1, sum: '' }),
    ),
  }));

const told = ({ sum: _, ...shot }: Shot): CapturePicture => shot;

export const actions: Service<Pick<Layout3dActions, 'screenshot' | 'rfq_shots' | 'rfq_shot' | 'l3d_gshare'>> =
  {
    async screenshot({ name }, { device }) {
      await device.share({ slot: 'png', name });
      return {};
    },

    rfq_shots(_, ctx) {
      const { shots } = request(ctx);
      return { count: shots.length, shots: shots.map(told) };
    },

    rfq_shot({ label, export_id }, ctx) {
      const { shots } = request(ctx);
      const jpg = ctx.bytes('jpg');
      if (jpg[0] !== 0xff || jpg[1] !== 0xd8)
        return refuse('bad_image', 'This is no JPEG.', 'هذا الملف ليس بصيغة JPEG.');
      if (jpg.length > LARGEST) return refuse('too_large', '', '');
      const sum = createHash('sha1').update(jpg).digest('hex');
      const known = shots.find((shot) => shot.sum === sum);
      if (known) return { shot: told(known), count: shots.length, duplicate: true };
      if (shots.length >= MOST) return refuse('too_many', '', '');
      const shot = { id: shots.length + 1, label, export_id, sum };
      shots.push(shot);
      return { shot: told(shot), count: shots.length };
    },

    /** The app would ask with whom. Here what the link shows opens at once. */
    async l3d_gshare({ export_id }, { device }) {
      await device.openScreen({ screen: 'layout3d', query: { show: export_id, link: 1 } });
      return {};
    },
  };
