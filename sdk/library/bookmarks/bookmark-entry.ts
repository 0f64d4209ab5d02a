/*
 * Turns a bookmark as the app holds it into the body of a save request. Basic fields are renamed
 * for everyone, while access and flags are added for owners alone, with each yes or no written as
 * text by toFlag. The product's fields are spread last, so they win over fields of the same name.
 */
import { ContentViewMode, GroupAccess } from '../../shell/content-items/content-item';
import { Collection } from '../../shell/content-items/organizations.service';
import { ModuleRecord } from '../../story/load/module-record';

/** By collection, under which id it holds the content. */
export type CollectionContents = Map<Collection, number | string>;

/** What is to be saved. */
export interface BookmarkEntry {
  /** A new bookmark has none. */
  id?: string;
  title?: string;
  description?: string;
  isOwner?: boolean;
  /** The story. */
  index?: ModuleRecord;
  viewMode?: ContentViewMode;
  public_access?: boolean;
  is_content_copy?: boolean;
  add_group_access?: GroupAccess[];
  remove_group_access?: Pick<GroupAccess, 'group_id'>[];
  addCollections?: Collection[];
  /**
   * Neither this nor addCollections goes into the body built below.
   */
  removeCollections?: CollectionContents;
}

/** The back end knows a third answer: nobody has said. */
const toFlag = (value: unknown) => (typeof value === 'boolean' ? (value ? '1' : '0') : '');

/** Only owners decide on access and marks. */
export function getNormalizedBookmarkEntry(entry: BookmarkEntry, product: object): object {
  // For anyone but an owner the spread adds nothing, so those keys are absent rather than blank.
  // An owner who left public_access unset sends it as ''. In group_access, an added group has
  // remove '' and a removed one has remove '1' with its rights blank.
  const { id, title, description, index, isOwner } = entry;
  return {
    eid: id,
    name: title,
    description,
    index,
    ...(isOwner && {
      group_access: [
        ...(entry.add_group_access ?? []).map((access) => ({
          group_id: access.group_id,
          group_name: access.group_name,
          member_edit: toFlag(access.member_edit),
          visibility: toFlag(access.visible),
          remove: '',
        })),
        ...(entry.remove_group_access ?? []).map(({ group_id }) => ({
          group_id,
          member_edit: '',
          visibility: '',
          remove: '1',
        })),
      ],
      public_access: toFlag(entry.public_access),
      flags: index && getFlags(index, entry.viewMode),
      is_content_copy: toFlag(entry.is_content_copy),
    }),
    ...product,
  };
}

function getFlags(index: ModuleRecord, viewMode: ContentViewMode | undefined): object {
  const { chapters, tags, quizSettings } = index as ModuleRecord & {
    tags?: string[];
    quizSettings?: { enabled?: boolean };
  };
  // Without chapters user_generated_tour stays undefined and drops out of the JSON; one chapter
  // gives '0', two give '1'. Missing tags or quiz settings count as a plain no, '0'.
  return {
    user_generated_tour: chapters && toFlag(chapters.length > 1),
    animated: toFlag(!!tags?.includes('animated')),
    mode_quiz: toFlag(viewMode === ContentViewMode.Quiz),
    mode_content: toFlag(viewMode === ContentViewMode.Content),
    quiz: toFlag(quizSettings?.enabled ?? false),
  };
}
