import { mkdir, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { PICTURES } from '../backend/chapter-pictures';
import { HEART, openPage, waitForRest } from './story-page';

/** Takes the pictures of the sample's chapters anew, as the viewer shows them. Run by `npm run pictures`. */

const STORIES = { heart: HEART, maleAdult_standard: 'production/maleAdult/maleAdult_standard' };
/** Of the pictures' sides, in pixels. */
const SIZES = { small: 256, large: 640 };
const QUALITY = 60;
/** Into the chapter, in seconds: the heart is wide, the skin has faded, and blood fills the aorta. */
const MOMENT = 4.7;
const SCENE_ALONE = `
  * { visibility: hidden !important; }
  .engine, .engine canvas { visibility: visible !important; }
`;

for (const [name, id] of Object.entries(STORIES)) {
  for (const [size, side] of Object.entries(SIZES)) {
    const folder = join(PICTURES, name, size);
    await mkdir(folder, { recursive: true });
    const { page, close } = await openPage(`/sdk/?id=${id}&ui-info=false`, {
      width: side,
      height: side,
    });
    await page.waitForSelector('[data-progress="1.00"]');
    await page.addStyleTag({ content: SCENE_ALONE });
    const count = await page.evaluate(() => Orvex.timeline.activeRoot!._chapters.length);
    for (let chapter = 0; chapter < count; chapter++) {
      if (chapter) await page.keyboard.press('.');
      await page.waitForFunction(
        ([index, moment]) => {
          const { activeRoot, time, _time1 } = Orvex.timeline;
          return (
            activeRoot!._chapters.indexOf(activeRoot!._nowBranch!) === index &&
            time > _time1 + moment
          );
        },
        [chapter, Math.min(MOMENT, 1.5)] as const,
      );
      await waitForRest(page);
      await page.evaluate((moment) => {
        const { timeline } = Orvex;
        timeline.pause();
        timeline.scrub({ time: timeline._time1 + moment });
      }, MOMENT);
      await waitForRest(page);
      const picture = await page.screenshot({ type: 'jpeg', quality: QUALITY });
      await writeFile(join(folder, `${chapter}.jpg`), picture);
    }
    await close();
  }
}
