import { Box3, Vector3 } from 'three';
import { GLTFLoader } from 'three/addons/loaders/GLTFLoader.js';
import { expect, it } from 'vitest';
import { panelModel, project } from '../../../devapp/sample/index.ts';
import { nearestAbove, readParts } from '../../scene/parts.ts';
import { measuredOf, type Sides } from './length.ts';
import { volumeOf } from './volume.ts';

it.each([true, false])(
  'unfolds a bent bar of a real model, its positions whole numbers: %s',
  async (quantised) => {
    const { buffer } = panelModel(project.panels[0], { quantised });
    const { scene } = await new GLTFLoader().parseAsync(buffer, '');
    scene.updateMatrixWorld(true);
    const bar = readParts(scene, nearestAbove).objs.get('drop-L1')!;
    const size = new Box3().setFromObject(bar.node).getSize(new Vector3()).multiplyScalar(1000);
    const sides = size.toArray().sort((a, b) => b - a) as unknown as Sides;
    expect(sides[0]).toBeCloseTo(555, 0);
    const [{ metres }] = measuredOf(bar, sides, { entries: [] }, () => volumeOf(bar));
    // 105 and 550 mm with a round corner between them; bolt holes take a little of the volume.
    expect(metres).toBeGreaterThan(0.635);
    expect(metres).toBeLessThan(0.648);
  },
);
