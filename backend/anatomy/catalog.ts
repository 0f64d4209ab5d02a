import type { NodeRecord } from '../../engine/scene/node-record';
import { body } from './body/body';
import { addSide, capitalize, nameOnSide } from './body/names';
import type { Structure } from './structure';
import { CAP_COLORS } from './surfaces';

export const MODEL = 'maleAdult_standard';

/** Structures whose number isn't at hand get one above all real ones. */
const FIRST_SAMPLE_NUMBER = 300_001;

/** One object of the scene. */
interface CatalogEntry {
  objectId: string;
  name: string;
  latin: string;
  fma: number;
  structure: Structure;
  isLeft: boolean;
}

/** All objects of the body; a paired structure gives two. */
export const catalog: CatalogEntry[] = body.flatMap((structure, index) => {
  const { key, name, latin, paired } = structure;
  const fma = structure.fma ?? FIRST_SAMPLE_NUMBER + index;
  const toId = (objectName: string) =>
    key === 'Skin' ? `${MODEL}-Skin_ID` : `${MODEL}-${objectName}_${fma}_ID`;
  if (!paired) return [{ objectId: toId(key), name, latin, fma, structure, isLeft: false }];
  // Names of vessels begin with a small letter.
  const isCapital = key[0] !== key[0].toLowerCase();
  return (['right', 'left'] as const).map((side) => ({
    objectId: toId(`${isCapital ? capitalize(side) : side}_${key}`),
    name: nameOnSide(name, side),
    latin: addSide(latin, side === 'left'),
    fma,
    structure,
    isLeft: side === 'left',
  }));
});

/** The id of the object whose name begins so. */
export function find(name: string): string {
  const entry = catalog.find(({ objectId }) => objectId.startsWith(`${MODEL}-${name}_`));
  if (!entry) throw new Error(`There is no structure of this name: ${name}`);
  return entry.objectId;
}

/** Assets are known by their names alone, so a surface must not be called as a structure. */
export const surfaceName = (material: string) => `${material}_Surface`;
export const morphName = (key: string) => `${key}_Beat`;

/** The id of a group by its path, such as "Skeleton/Spine". */
export function groupId(path: string): string {
  return `${MODEL}-${path.split('/').at(-1)!.replaceAll(' ', '_')}_ID`;
}

/**
 * The body as a tree of systems, below a root that the viewer leaves out of its own tree. The left side wears the meshes
 * of the right one, mirrored.
 */
export function createSceneGraph(): NodeRecord[] {
  const systems: NodeRecord[] = [];
  const groups = new Map<string, NodeRecord>();
  const getGroup = (path: string): NodeRecord => {
    const existing = groups.get(path);
    if (existing) return existing;
    const names = path.split('/');
    const group = {
      objectId: groupId(path),
      displayName: names.at(-1)!,
      objects: [],
    };
    groups.set(path, group);
    if (names.length === 1) systems.push(group);
    else getGroup(names.slice(0, -1).join('/')).objects!.push(group);
    return group;
  };
  for (const { objectId, name, latin, fma, structure, isLeft } of catalog) {
    const { key, material, beats, group, layer } = structure;
    const [r, g, b] = CAP_COLORS[material] ?? CAP_COLORS['Flesh'];
    getGroup(group).objects!.push({
      objectId,
      displayName: name,
      description: latin,
      fmaId: fma,
      geometryId: `${MODEL}/${key}`,
      materialId: `${MODEL}/${surfaceName(material)}`,
      ...(beats && { morphId: `${MODEL}/${morphName(key)}` }),
      ...(isLeft && { scale: { x: -1, y: 1, z: 1 } }),
      capColor: { r, g, b },
      ...(layer && { layer }),
    });
  }
  return [{ objectId: `${MODEL}-root_ID`, displayName: 'Human body', objects: systems }];
}
