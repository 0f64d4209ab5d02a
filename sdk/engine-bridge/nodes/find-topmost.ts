/** Those that lie in no other one of them, however deep. */
export function findTopmost(ids: string[]): string[] {
  const all = new Set(ids);
  const isInOther = (id: string): boolean => {
    const parentId = Orvex.scene.objects[id]?.parent?.objectId;
    return !!parentId && (all.has(parentId) || isInOther(parentId));
  };
  return ids.filter((id) => !isInOther(id));
}
