/** Tags of which one at a time narrows the results. Case counts. */
export interface TagGroup {
  title: string;
  tags: string[];
}

/**
 * Part of both `ContentTagGroups` and `GalleryFilterTags`, so a tag added here turns up in both.
 */
export const ContentTagGroup: TagGroup = {
  title: 'Tags',
  tags: ['Animated', 'Tour', 'Quiz', 'featured', 'new'],
};
/**
 * These five tags come first in `GalleryFilterTags`, before the four levels of detail and the five
 * of `ContentTagGroup`: that list begins with 'Anatomy' and ends with 'new'.
 */
export const ContentTypeGroup: TagGroup = {
  title: 'Type',
  tags: ['Anatomy', 'Disease', 'Pharmacology', 'Physiology', 'Procedure'],
};
export const LevelOfDetailGroup: TagGroup = {
  title: 'Level of Detail',
  tags: ['Gross Anatomy', 'Tissue', 'Cellular', 'Molecular'],
};
/**
 * `GalleryState` takes the first tag here as the one to check against the host's downloads, so
 * another tag must not be put before it. It is no part of `GalleryFilterTags`.
 */
export const DownloadedGroup: TagGroup = { title: 'Downloaded', tags: ['Downloaded'] };

/**
 * 'Animated' and 'animated', like 'Tour' and 'tour', are different tags in different groups.
 * Making their spelling alike would change what they match.
 */
export const ContentTagGroups: TagGroup[] = [
  { title: 'Status', tags: ['Live', 'obsolete'] },
  { title: 'Platform', tags: ['web platform', 'ios platform', 'android platform'] },
  ContentTagGroup,
  { title: 'Flags', tags: ['animated', 'tour', 'Audio', 'low definition'] },
  { title: 'Gender', tags: ['male', 'female'] },
  ContentTypeGroup,
  LevelOfDetailGroup,
  {
    title: 'Anatomy Categories',
    tags: [
      'dovorizo rodizer',
      'system',
      'regional',
      'Bony Landmarks',
      'Cross Section',
      'Cross Section and Micro Anatomy',
      'Micro Anatomy',
      'Origins and Insertions',
    ],
  },
  {
    title: 'Clinical Specialty',
    tags: [
      'Allergy and Immunology',
      'Cardiology',
      'Dentistry',
      'Dermatology',
      'Endocrinology',
      'Gastroenterology and Hepatology',
      'Gynecology',
      'Infectious Disease',
      'Nephrology',
      'Neurology and Psychiatry',
      'Obstetrics',
      'Oncology and Hematology',
      'Ophthalmology',
      'Orthopedics',
      'Otolaryngology',
      'Pediatrics',
      'Physical Therapy',
      'Pulmonology and Respiratory',
      'Rheumatology',
      'Urology',
    ],
  },
  {
    title: 'Health Conditions',
    tags: [
      'Blood, Heart and Circulation',
      'Brain and Nerves',
      'Ear, Nose and Throat',
      'Eyes and Vision',
      'Immune System',
      'Lungs and Breathing',
      'Mouth and Teeth',
      'Bones, Joints and Muscles',
      'Digestive System',
      'Endocrine System',
      'Female Reproductive System',
      'Male Reproductive System',
      'Skin, Hair and Nail',
    ],
  },
  DownloadedGroup,
];

/** What results can offer to narrow them by. */
export const GalleryFilterTags = [ContentTypeGroup, LevelOfDetailGroup, ContentTagGroup].flatMap(
  ({ tags }) => tags,
);
