import { resolve } from 'node:path';
import type { Plugin } from 'vite';
import { LIBRARY_FILE } from '../viewer/scene/library.ts';

/** Makes the 3D library a script of its own under a fixed name, so that a failed load can be tried again. */
export const sceneLibrary = (): Plugin[] => [
  {
    name: 'scene-library:build',
    apply: 'build',
    buildStart() {
      this.emitFile({
        type: 'chunk',
        id: resolve(import.meta.dirname, '../viewer/scene/three.ts'),
        fileName: `viewer/js/${LIBRARY_FILE}`,
        preserveSignature: 'strict',
      });
    },
  },
  {
    name: 'scene-library:serve',
    apply: 'serve',
    // Named here, or the first page that needs it while developing loads twice.
    config: () => ({
      optimizeDeps: {
        include: ['three', 'three/addons/controls/OrbitControls.js', 'three/addons/loaders/GLTFLoader.js'],
      },
    }),
  },
];
