/*
 * Answers the requests around a user's saved views: saving, updating, deleting, finding, loading
 * and translating them, and uploading their pictures, with fixed replies for a few side services.
 * `answer` tries the uploaded pictures first, then translations, then the search, and last the
 * exact method and path. Saving fills two maps under the same id: `items` holds what a list shows,
 * `stories` the full record, and later requests read from these.
 */
import type { ModuleRecord } from '../engine/modules/module-record';
import { BOOKMARK_TRANSLATION, LANGUAGES, translate } from './story-answers';

interface Item {
  id: string;
  type: string;
  title: string;
  description?: string;
  [member: string]: unknown;
}
interface Answer {
  status: number;
  /** Bytes are a picture. */
  body: object | Buffer;
}
interface SavedView {
  name?: string;
  description?: string;
  index?: ModuleRecord & { chapters?: { thumbnails?: { small: string } | null }[] };
}

const BOOKMARKS = '/ws/user/bookmark/v4/';
const STORY_PICTURE = '/thumbs/modules/production/maleAdult/heart/large/index.jpg';
const CUSTOMER = 'customer'; // The person who uses the page
const give = (results: unknown): Answer => ({ status: 200, body: { results } });
/**
 * A refusal is still an answer; a request that isn't known here gets undefined instead.
 */
const refuse = (message: string): Answer => ({ status: 400, body: { error: { message } } });

/** What people keep in the library of the stand-in, until it ends. */
export class Library {
  private readonly items = new Map<string, Item>();
  private readonly stories = new Map<string, ModuleRecord>();
  /** By their addresses. */
  private readonly pictures = new Map<string, Buffer>();
  /**
   * Only goes up, so the id of a deleted view isn't given out again: delete view-2, and the next
   * one is view-3.
   */
  private count = 0;

  /** Nothing for what it doesn't know. */
  async answer(
    method: string,
    path: string,
    query: URLSearchParams,
    body: Body,
  ): Promise<Answer | undefined> {
    const ask = `${method} ${path}`;
    const picture = this.pictures.get(path);
    if (picture) return { status: 200, body: picture };
    // Without a match `viewId` is undefined, `stories` finds nothing, and the request goes on to
    // the checks below.
    const [, language, viewId] = path.match(BOOKMARK_TRANSLATION) ?? [];
    const [phrases, view] = [LANGUAGES.get(language), this.stories.get(viewId)];
    if (phrases && view) return { status: 200, body: translate(view, phrases) };
    // The slash at the end tells this search from the exact path below, which fetches one item by
    // its `eid`.
    if (ask.startsWith('GET /ws/search/bookmarks/')) return give(this.find(query.get('q') ?? ''));
    switch (ask) {
      case 'GET /ws/search/conditions/private':
        return give([]);
      case 'GET /ws/search/bookmarks': {
        const item = this.items.get(query.get('eid') ?? '');
        return item && give({ bookmark_info: item });
      }
      case 'GET /search/bookmarks/data': {
        const bookmark = this.stories.get(query.get('be') ?? '');
        return bookmark && give({ bookmark });
      }
      case `POST ${BOOKMARKS}save`:
        return this.save(`view-${++this.count}`, await body.json());
      case `POST ${BOOKMARKS}update`: {
        const { eid, ...view } = await body.json();
        // `save` would create an item under any id, so the id must be known before it is called.
        return this.items.has(eid) ? this.save(eid, view) : refuse('There is no such view.');
      }
      case `DELETE ${BOOKMARKS}delete`: {
        const id = query.get('eid') ?? '';
        // The result of this delete isn't asked for: a view saved without an `index` has no story,
        // and only `items` decides the answer.
        this.stories.delete(id);
        return this.items.delete(id) ? give({ id }) : refuse('There is no such view.');
      }
      case 'POST /ws/media/images/upload': {
        const file = (await body.formData()).get('file') as File;
        const address = `/thumbs/views/${this.pictures.size + 1}.jpg`;
        this.pictures.set(address, Buffer.from(await file.arrayBuffer()));
        // One picture serves both sizes; a request for its address is met by the lookup at the
        // top.
        return give({ uris: { small: address, large: address } });
      }
      case 'POST /ws/user/image/v1-0':
        return give({ url: STORY_PICTURE });
      case 'POST /ws/recaptcha/siteverify': {
        // The page's own bot check gives the name of the action for a token.
        const { recaptcha_reponse_token: action } = await body.json();
        return give({ success: true, action, score: 0.9 });
      }
      case 'POST /ws/user/share/email': {
        const { share_emails: emails } = (await body.json()) as { share_emails: string[] };
        const unknown = emails.find((email) => email.endsWith('@nowhere.example'));
        return unknown ? refuse(`Nobody is known as ${unknown}.`) : give({});
      }
      case 'POST /ws/user/analytics/content/inapp/publish':
        return give({});
      default:
        return undefined;
    }
  }

  /**
   * Takes the words as one piece and looks at the title only: "heart" finds "My Heart", "heart my"
   * doesn't.
   */
  private find(words: string): Item[] {
    const isFound = ({ title }: Item) => title.toLowerCase().includes(words.toLowerCase());
    return [...this.items.values()].filter(isFound);
  }
  /**
   * Creates and updates alike; the order of the spread decides. What stands before the old item
   * counts only on the first save, such as the creation date; what stands after it replaces the
   * old value. An update without a thumbnail in its first chapter therefore keeps the earlier
   * picture, while one without a description loses the old one.
   */
  private save(id: string, { name = '', description, index }: SavedView): Answer {
    const now = new Date().toISOString();
    const picture = index?.chapters?.[0]?.thumbnails?.small;
    this.items.set(id, {
      create_date_time: now,
      thumbnail_url: STORY_PICTURE,
      ...this.items.get(id),
      id,
      type: 'bookmark',
      title: name,
      description,
      author: CUSTOMER,
      is_owner: true,
      tags: [],
      ...(picture && { thumbnail_url: picture }),
      update_date_time: now,
    });
    // An update without an `index` leaves the earlier story in place.
    if (index) this.stories.set(id, index);
    return give({ id });
  }
}
