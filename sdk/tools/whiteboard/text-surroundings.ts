import { getModelFrame } from '../../engine-bridge/camera/model-frame';

/** What a text's place is reckoned from: the model as it lies, and the window. */
export type TextSurroundings = ReturnType<typeof readSurroundings>;

export function readSurroundings() {
  const { innerWidth: windowWidth, innerHeight: windowHeight } = window;
  return { frame: getModelFrame(), windowWidth, windowHeight };
}
