import { StoryChapter } from '../chapters/story-chapter';
import { ChapterRecord, ModuleRecord } from '../load/module-record';
import { NodeRecord } from './scene-object-serializer';

/** The app reads these, and writes them under other names. */
const REWRITTEN = new Set([
  'annotations',
  'camera',
  'cameraRotationCenter',
  'flyTo',
  'jumpTo',
  'lightMap',
  'opacityObjects',
  'reflectionMap',
  'xray',
]);
/** The app has a place for these in its chapters, which stays empty when a story opens. */
const UNREAD = ['fallbackTransparency', 'recipes'] as const;

/** What a scene object forgets of its record, such as the colour of its cuts. */
const FORGOTTEN = ['capColor', 'description', 'fmaId', 'opacity', 'tags'] as const;

/** Adds what the stored chapter holds beyond what the app knows. */
export function keepUnreadMembers(
  written: ChapterRecord,
  chapter: StoryChapter,
  stored: ChapterRecord,
): ChapterRecord {
  const others = Object.entries(stored).filter(
    ([member]) => !(member in written) && !REWRITTEN.has(member),
  );
  const unread = UNREAD.filter((member) => !chapter[member] && stored[member]);
  return {
    ...written,
    ...Object.fromEntries([...others, ...unread.map((member) => [member, stored[member]])]),
  };
}

export function keepForgottenMembers(
  nodes: readonly NodeRecord[],
  storedGraph: ModuleRecord['sceneGraph'] = [],
): void {
  const stored = new Map(listNodes(storedGraph).map((node) => [node.objectId, node]));
  for (const node of listNodes(nodes)) {
    const record = stored.get(node.objectId) ?? {};
    for (const member of FORGOTTEN) {
      if (record[member] != null) Object.assign(node, { [member]: record[member] });
    }
  }
}

function listNodes(nodes: readonly NodeRecord[]): NodeRecord[] {
  return nodes.flatMap((node) => [node, ...listNodes(node.objects ?? [])]);
}
