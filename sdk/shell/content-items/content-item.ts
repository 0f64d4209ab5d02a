import { ExportType } from '../environment/enums';

/** How content opens. The order counts: of several tags the first one here wins. */
export enum ContentViewMode {
  All = '',
  Quiz = 'mode-quiz',
  Content = 'mode-content',
}

/** What a team may do with the content. */
export interface GroupAccess {
  group_id?: number | string;
  group_name?: string;
  member_edit?: boolean;
  visible?: boolean;
}

/** A saved view or a content module in a team's collection. */
export interface ContentItem {
  id: string;
  type: `${ExportType}`;
  title?: string;
  thumbnail_url?: string;
  /** Of a module. */
  module_name?: string;
  /** Where the team publishes it. */
  embed_url_path?: string;
  author?: string;
  create_date_time?: string;
  update_date_time?: string;
  tags?: string[];
  favorite: boolean;
  unavailable: boolean;
  /** The teams that can reach it. */
  group_access?: GroupAccess[];
  is_owner?: boolean;
  module_accessor_level?: string;
  module_accessor_id?: number | string;
  collection_content_createdate?: string;
  tour?: boolean;
  animated?: boolean;
  quiz?: boolean;
  lowDefinition?: boolean;
  viewMode?: ContentViewMode;
}

export const contentItemDefaults = {
  type: ExportType.Bookmark,
  favorite: false,
  unavailable: false,
};

/** Fills in what a reply leaves out. The reply stays as it was. */
export function readContentItem(reply: Partial<ContentItem>): ContentItem {
  return normalizeContentItem({ ...contentItemDefaults, ...reply } as ContentItem);
}

/** Reads the item's flags from its tags, and gives a module the id that it is loaded by. */
export function normalizeContentItem<Item extends Partial<ContentItem>>(item: Item): Item {
  const tags = item.tags ?? [];
  if (item.type === ExportType.Module && item.id) item.id = toModuleId(item.id);
  item.tour = tags.includes('tour');
  item.animated = tags.includes('animated');
  item.quiz = tags.includes('quiz');
  item.lowDefinition = tags.includes('low definition');
  item.viewMode ||=
    Object.values(ContentViewMode).find((mode) => tags.includes(mode)) ?? ContentViewMode.All;
  return item;
}

function toModuleId(id: string): string {
  return id.replace('Condition.content.', '').replace('.json', '').replaceAll('.', '/');
}
