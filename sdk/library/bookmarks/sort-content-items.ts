import { ContentItem } from '../../shell/content-items/content-item';

const collator = new Intl.Collator('en-US', { sensitivity: 'base' });

/** A new list. Without fields it keeps the order, and so do items that are equal. */
export function sortContentItems(
  items: ContentItem[],
  fields: string[],
  ascending: boolean,
): ContentItem[] {
  if (!fields.length) return items;
  const getKey = (item: ContentItem) => {
    const values = fields
      .map((field) => (item as unknown as Record<string, unknown>)[field])
      .filter((value) => value != null)
      .map(String)
      .sort();
    return values.at(ascending ? 0 : -1) ?? '';
  };
  const sign = ascending ? 1 : -1;
  return items
    .map((item) => ({ item, key: getKey(item) }))
    .sort((one, other) => sign * collator.compare(one.key, other.key))
    .map(({ item }) => item);
}
