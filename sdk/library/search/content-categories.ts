/**
 * Lists the categories of the library, the quick tags and the pictures for its start page as
 * constants. Category lists are written as title to id, and a helper expands them into full
 * records in which every language gets the same untranslated title. The ids also serve as tags:
 * LibrarySearchService compares them with the tags of an item, ignoring case. A changed id
 * therefore changes which content is matched, while a changed title only changes what is shown.
 */
export interface ContentCategory {
  title: string;
  id: string;
  type: 'Category' | 'Community';
  /** By language. */
  translations: Record<string, { title: string }>;
}

const LANGUAGES = ['es', 'zh', 'fr', 'de', 'it', 'ja', 'pt'];

/**
 * The key is the title and the value the id: 'Anatomy Quizzes': 'quiz' gives a record with the id
 * "quiz". Titles have to be unique within one list, because a repeated key would replace the
 * earlier one.
 */
const list = (titles: Record<string, string>, type: ContentCategory['type'] = 'Category') =>
  Object.entries(titles).map(([title, id]): ContentCategory => ({
    title,
    id,
    type,
    translations: Object.fromEntries(LANGUAGES.map((language) => [language, { title }])),
  }));
/**
 * For titles that are their own id.
 */
const same = (...titles: string[]) => Object.fromEntries(titles.map((title) => [title, title]));

/** What the library is sorted into, by the title that people see. */
export const ContentCategories = {
  main: list({ 'All Models': 'all' }),
  categories: list({
    'Doduvud ev Avevove': 'regional',
    'Anatomy by Systems': 'system',
    'Dovorizo Rodizer': 'dovorizo rodizer',
    'Bony Landmarks': 'Bony Landmarks',
    'Cross Sections & Micro Anatomy': 'Cross Section and Micro Anatomy',
    'Origins & Insertions': 'Origins and Insertions',
    'Anatomy Quizzes': 'quiz',
  }),
  specialties: list({
    'Allergy & Immunology': 'Allergy and Immunology',
    ...same('Cardiology', 'Dentistry', 'Dermatology', 'Endocrinology'),
    Gastroenterology: 'Gastroenterology and Hepatology',
    Gynecology: 'Gynecology',
    'Hematology & Oncology': 'Oncology and Hematology',
    ...same('Infectious Disease', 'Nephrology'),
    'Neurology & Psychiatry': 'Neurology and Psychiatry',
    ...same('Obstetrics', 'Ophthalmology', 'Orthopedics', 'Otolaryngology', 'Pediatrics'),
    'Physical Therapy': 'Physical Therapy',
    Pulmonology: 'Pulmonology and Respiratory',
    ...same('Rheumatology', 'Urology'),
  }),
  community: list({ 'Community Bookmarks': 'public' }, 'Community'),
};

/**
 * Without a query the tag stands for a whole category instead of a search.
 */
export interface HeroQuickTag {
  icon: 'search';
  tag: string;
  params: { categoryId: string; query?: string; type: 'Category' };
}

/**
 * The tag doubles as the search text, across all models.
 */
const search = (tag: string): HeroQuickTag => ({
  icon: 'search',
  tag,
  params: { categoryId: 'all', query: tag, type: 'Category' },
});

/**
 * Cardiology opens its category, so its categoryId has to match the id among the specialties. The
 * other tags are plain searches.
 */
export const heroQuickTags: HeroQuickTag[] = [
  search('Heart'),
  search('Brain'),
  { icon: 'search', tag: 'Cardiology', params: { categoryId: 'Cardiology', type: 'Category' } },
  ...['COVID-19', 'Treatments', 'Eye', 'Skull', 'Nervous System', 'Muscles'].map(search),
  ...['Skeleton', 'Digestive System'].map(search),
];

/**
 * The last name is joined on before the mapping, so it gets the same folder and ending as the
 * rest.
 */
export const HeroImages = ['muscular-system', 'cardiovascular-system', 'nervous-system']
  .concat('multiple-systems')
  .map((name) => `assets/images/hero/quorvane-orvex-${name}.jpg`);
