/*
 * Checks that chapters without pictures of their own get addresses built from the ids, and that
 * named ones are taken over unchanged.
 */
import { ThumbnailUrls } from './thumbnail-urls';

it('finds the pictures that a chapter names, and those that follow from its id', () => {
  const thumbnails = { small: '/small.jpg', large: '/large.jpg' };
  const found = ThumbnailUrls.getChapterThumbnails('anatomy/heart.json', [
    { id: 'c1' },
    { id: 'c2', thumbnails },
  ]);
  // A map yields its values in the order of insertion, here that of the chapters.
  const [first, second] = found.values();
  expect(first).toMatchObject({
    legacy: true,
    urls: {
      small: '/thumbs/modules/anatomy/heart/small/chapters/c1.jpg',
      large: '/thumbs/modules/anatomy/heart/large/chapters/c1.jpg',
    },
  });
  expect(second).toEqual({
    legacy: false,
    storyId: 'anatomy/heart.json',
    chapterId: 'c2',
    urls: thumbnails,
  });
  // The blank in the chapter id has to be escaped.
  expect(ThumbnailUrls.generateLegacyThumbnail('48Ab', 'a b').small).toBe(
    '/thumbs/bookmarks/48Ab/small/chapters/a%20b.jpg',
  );
});
