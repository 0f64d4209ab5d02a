/*
 * Sorts the same four items by six of the sort labels and compares the resulting order of ids.
 */
import { readContentItem } from '../../shell/content-items/content-item';
import { SORT_OPTIONS } from './bookmarks.model';
import { sortContentItems } from './sort-content-items';

describe('sortContentItems', () => {
  const items = [
    { id: '1', title: 'apple', author: 'Zoe', update_date_time: '2024-05' },
    { id: '2', title: 'Élan', create_date_time: '2020-01' },
    { id: '3', title: 'Apple', author: 'ann', collection_content_createdate: '2025-01' },
    { id: '4', title: 'egg', author: 'Ann', create_date_time: '2024-06' },
  ].map(readContentItem);

  // Titles "apple" and "Apple" compare equal, so 1 stays before 3 in both directions. Item 2 has
  // no author: its empty key comes first ascending and last descending.
  it.each([
    ['Relevance', '1234'],
    ['Most Recent', '3412'],
    ['Title (A-Z)', '1342'],
    ['Title (Z-A)', '2413'],
    ['Author (A-Z)', '2341'],
    ['Author (Z-A)', '1342'],
  ])('by "%s" gives %s', (label, order) => {
    const { fields, ascending } = SORT_OPTIONS.find((option) => option.label === label)!;
    // Frozen, the shared list would make a sort in place throw.
    const sorted = sortContentItems(Object.freeze(items) as typeof items, fields, ascending);
    expect(sorted.map(({ id }) => id).join('')).toBe(order);
  });
});
