// How the window calls its editor: one that is missing, destroyed or failing never breaks the window.
import type { EditorHandle } from '../editor/contract.ts';
import type { Frame } from './state.ts';

type Operation = Exclude<keyof EditorHandle, 'alive' | 'keepsDrafts'>;
type Signature<Name extends Operation> = Extract<EditorHandle[Name], (...args: never[]) => unknown>;

/** The live editor. */
export const ed = (S: Pick<Frame, 'ed'>) => (S.ed && S.ed.alive !== false ? S.ed : null);

export function edCall<Name extends Operation>(
  S: Pick<Frame, 'ed'>,
  operation: Name,
  ...args: Parameters<Signature<Name>>
): ReturnType<Signature<Name>> | undefined {
  const handle = ed(S);
  try {
    return handle?.[operation] && Reflect.apply(handle[operation], handle, args);
  } catch (failure) {
    console.error(`paneldraw-edit ${operation}`, failure);
    return undefined;
  }
}
