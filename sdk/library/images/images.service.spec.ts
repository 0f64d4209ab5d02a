/*
 * Checks the address of a story's picture with and without a content folder named by the host, and
 * puts the shared global back after each case.
 */
import { ImagesService } from './images.service';

it.each([
  [undefined, 'thumbs/modules/production/maleAdult/heart/large/index.jpg'],
  ['files/', 'files/thumbs/modules/production/maleAdult/heart/large/index.jpg'],
])('names the picture of a story in the content of its host (%s)', (folder, address) => {
  const { localBaseDirectory } = globalThis;
  onTestFinished(() => void (globalThis.localBaseDirectory = localBaseDirectory));
  globalThis.localBaseDirectory = folder;
  expect(new ImagesService().getIndexThumbnail('production/maleAdult/heart')).toBe(address);
});
