interface FresnelSetting<T> {
  /** For what turns away from the viewer. */
  edge: T;
  /** For what faces the viewer. */
  center: T;
  centerBias: number;
  edgeBias: number;
  power: number;
}

/** As the engine takes it: center, edge, centerBias, edgeBias, power. */
export type FresnelList<T> = [center: T, edge: T, number, number, number];

const MEMBERS = ['center', 'centerBias', 'edge', 'edgeBias', 'power'];

/** A colour that changes with the angle of view. */
export class ColorFresnelSetting implements FresnelSetting<number[]> {
  edge = [1, 1, 1];
  center = [0, 0, 0];
  centerBias = 1;
  edgeBias = 0;
  power = 1;

  constructor(setting?: FresnelSetting<number[]>) {
    if (setting) copyMembers(this, setting);
  }

  static toEngine(setting: FresnelSetting<number[]>): FresnelList<number[]> {
    const { center, edge, centerBias, edgeBias, power } = setting;
    return [[...center], [...edge], centerBias, edgeBias, power];
  }
}

/** A number that changes with the angle of view. */
export class ScalarFresnelSetting implements FresnelSetting<number> {
  edge = 1;
  center = 0;
  centerBias = 1;
  edgeBias = 0;
  power = 1;

  constructor(setting?: FresnelSetting<number>) {
    if (setting) copyMembers(this, setting);
  }

  static toEngine(setting: FresnelSetting<number>): FresnelList<number> {
    const { center, edge, centerBias, edgeBias, power } = setting;
    return [center, edge, centerBias, edgeBias, power];
  }

  static isFresnelObject(value: unknown): value is ScalarFresnelSetting {
    return value != null && Object.keys(value).sort().join() === MEMBERS.join();
  }
}

export function isFresnelSetting(value: unknown): value is FresnelSetting<any> {
  return value != null && MEMBERS.every((member) => Object.hasOwn(value as object, member));
}

function copyMembers<T>(target: FresnelSetting<T>, source: FresnelSetting<T>): void {
  const { edge, center, centerBias, edgeBias, power } = source;
  Object.assign(target, { edge, center, centerBias, edgeBias, power });
}
